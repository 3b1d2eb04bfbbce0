#include "match3/scene/display/dialogs/LeavingAlreadyDialog.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "match3/scene/display/bars/DifficultyLook.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/dialogs/DontGiveUpNowDialog.h"
#include "match3/scene/display/dialogs/OutOfMovesDialog.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "session/BackendSession.h"
#include "session/Match3GameData.h"
#include "session/Player.h"

namespace ORVO::Match3 {

static DontGiveUpNowDialog& LastWarning() { return *Match3UI::Instance->DontGiveUpNowDialog; }

LeavingAlreadyDialog& LeavingAlreadyDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "LeavingAlreadyDialog").Add<LeavingAlreadyDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "LEVEL/LEAVE/TITLE", {940, 680});
    SceneObject& goals = UI::Row(panel, {0, 118}, {700, 200}, 48);
    for (Ref<Match3UIGoal>& goal : dialog.MatchGoals)
        goal = Match3UIGoal::Build(goals, {0, 0}, 174, Match3UIGoal::Shows::Result);
    SceneObject& life = UI::Area(panel, "LoseLife", {0, -60}, {760, 90});
    Image& heart = UI::Picture(life, "icon/heart", UI::Left(90, 0), {84, 84});
    dialog.LivesText = UI::BrightText(heart.Object(), "", {0, 4}, {70, 56}, 46);
    UI::Text(life, "LEVEL/LEAVE/LIFE", UI::Left(190, 0), {500, 70}, 44).Align.X = 0;
    dialog.LoseLifeText = life;
    dialog.StartOverText = UI::Text(panel, "LEVEL/LEAVE/RESTART", {0, -60}, {760, 70}, 44).Object();
    UI::OrangeButton(panel, "LEVEL/LEAVE/LEAVE", {-226, -200}, {330, 140})
        .Clicked.Add(dialog, &LeavingAlreadyDialog::OnExitClick);
    UI::GreenButton(panel, "LEVEL/LEAVE/STAY", {180, -200}, {440, 140}).Clicked.Add(dialog, [&dialog] {
        dialog.CloseDialog();
    });
    return dialog;
}

bool LeavingAlreadyDialog::OpenDialog() {
    const Match3Game& game = *Match3Game::Instance;
    if (game.Finished || LastWarning().HasQuit() || !Dialog::OpenDialog())
        return false;
    const LevelInternal& board = game.Board();
    SetGoals(MatchGoals, board.Goals, board.Settings->Difficulty);
    DressPanel(*Object().FindChild("Panel"), board.Settings->Difficulty);
    ShowCost();
    return true;
}

void LeavingAlreadyDialog::OnUpdate() { ShowCost(); }

void LeavingAlreadyDialog::ShowCost() {
    bool unlimited = Player::Instance.Buffs.UnlimitedLives >= BackendSession::GetServerTimeMilliseconds();
    bool costsLife = !unlimited && Match3GameData::Stats->MovesMade > 0;
    LivesText->SetText(ToText(Player::Instance.GetRealLives()));
    LoseLifeText->SetActive(costsLife);
    StartOverText->SetActive(!costsLife);
}

bool LeavingAlreadyDialog::CloseDialog() {
    quit = false;
    LastWarning().CloseDialog();
    return Dialog::CloseDialog();
}

void LeavingAlreadyDialog::OnDialogClosed() {
    Dialog::OnDialogClosed();
    const Match3Game& game = *Match3Game::Instance;
    if (game.Visit->Failed && !game.Finished && !LastWarning().HasQuit())
        Match3UI::Instance->OutOfMovesDialog->OpenDialog();
}

void LeavingAlreadyDialog::OnExitClick() {
    const bool losesNothing = Match3GameData::Stats->MovesMade == 0;
    if (!losesNothing && !std::exchange(quit, true))
        return LastWarning().OpenDialogFrom(DontGiveUpNowDialog::FromDialog::LeavingAlready);
    LastWarning().CloseDialog();
    LastWarning().GiveUp();
}

}
