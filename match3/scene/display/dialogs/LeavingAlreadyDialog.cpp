/*
 * Asks before a running level is left, and shows the goals and the price of leaving. The goals and
 * the cost are set on opening and then followed at each update, because the board can still change
 * behind the dialog. Leaving goes either straight to GiveUp or through the warning of
 * DontGiveUpNowDialog. Staying closes the dialog, which can bring back the offer of more moves.
 */
#include "match3/scene/display/dialogs/LeavingAlreadyDialog.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "match3/scene/display/bars/DifficultyLook.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/dialogs/DontGiveUpNowDialog.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Localisation.h"
#include "session/Losses.h"
#include "session/Match3GameData.h"
#include "session/Player.h"

#include <algorithm>

namespace ORVO::Match3 {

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
    // Shares its place with the text below. ShowCost turns on one of the two.
    dialog.LoseLifeText = life;
    dialog.StartOverText = UI::Text(panel, "LEVEL/LEAVE/RESTART", {0, -52}, {760, 110}, 44).Get<Localiser>();
    UI::OrangeButton(panel, "LEVEL/LEAVE/LEAVE", {-226, -200}, {330, 140})
        .Clicked.Add(dialog, &LeavingAlreadyDialog::OnExitClick);
    UI::GreenButton(panel, "LEVEL/LEAVE/STAY", {180, -200}, {440, 140}).Clicked.Add(dialog, [&dialog] {
        dialog.CloseDialog();
    });
    return dialog;
}

bool LeavingAlreadyDialog::OpenDialog() {
    const Match3Game& game = *Match3Game::Instance;
    // The base call comes last because it does the opening. A finished or given up level is turned
    // away before anything shows.
    if (game.Finished || game.Visit->Leaving == LevelVisit::GivenUp || !Dialog::OpenDialog())
        return false;
    const LevelInternal& board = game.Board();
    SetGoals(MatchGoals, board.Goals, board.Settings->Difficulty);
    DressPanel(*Object().FindChild("Panel"), board.Settings->Difficulty);
    ShowCost();
    return true;
}

void LeavingAlreadyDialog::OnUpdate() {
    const std::vector<Goal>& goals = Match3Game::Instance->Board().Goals; // pieces may still fall
    // There can be fewer goals than widgets, so the shorter list sets the end.
    for (std::size_t i = 0; i < std::min(goals.size(), MatchGoals.size()); ++i)
        MatchGoals[i]->Follow(goals[i]);
    ShowCost();
}

void LeavingAlreadyDialog::ShowCost() {
    const Match3GameStats& stats = *Match3GameData::Stats;
    // Before the first move leaving is free. After it the loss costs a life if the rules of the
    // moment say so, otherwise the text about starting over stands there.
    const bool costsLife = stats.MovesMade > 0 && Deeds::LossCostsLife();
    LivesText->SetText(ToText(Player::Instance.GetRealLives()));
    LoseLifeText->SetActive(costsLife);
    StartOverText->Object().SetActive(!costsLife);
    StartOverText->SetTerm(stats.HasUsedTools() ? "LEVEL/LEAVE/RESTART_WITHOUT_TOOLS"
                                                : "LEVEL/LEAVE/RESTART");
}

void LeavingAlreadyDialog::OnDialogClosed() {
    Dialog::OnDialogClosed();
    LevelVisit& visit = *Match3Game::Instance->Visit;
    // Leaving is still Offered if the player ran out of moves and hasn't given up. Without this
    // call the level would stand there with no moves and no dialog.
    if (visit.Leaving == LevelVisit::Offered)
        visit.OutOfMoves();
}

void LeavingAlreadyDialog::OnExitClick() {
    const bool losesNothing = Match3GameData::Stats->MovesMade == 0;
    // With no move made there is nothing to warn about. Warn may still give up at once if it finds
    // nothing at stake.
    losesNothing ? Match3Game::Instance->Visit->GiveUp() : Match3UI::Instance->DontGiveUpNowDialog->Warn();
}

}
