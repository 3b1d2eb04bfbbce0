#include "match3/scene/display/dialogs/StartLevelUI.h"

#include "base/Text.h"
#include "events/LiveOpsEventsBadgesPanel.h"
#include "kit/Kit.h"
#include "kit/SceneChange.h"
#include "kit/audio/AudioManager.h"
#include "kit/rewards/RewardHome.h"
#include "match3/scene/display/bars/DifficultyLook.h"
#include "match3/scene/display/dialogs/Comfort.h"
#include "match3/scene/display/dialogs/StartLevelBoosterButton.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Localisation.h"
#include "platform/Tween.h"
#include "player/LevelRecords.h"
#include "session/Losses.h"
#include "session/Player.h"

#include <algorithm>

namespace ORVO::Match3 {

StartLevelUI& StartLevelUI::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "StartLevelUI").Add<StartLevelUI>();
    dialog.CloseWorldUI = true;
    SceneObject& panel = UI::DialogPanel(dialog, "LEVEL/START/NORMAL", {900, 880}, false);
    UI::CloseButton(panel).Clicked.Add(dialog, &StartLevelUI::GoBack);
    dialog.Panel = panel;
    UI::Text(panel, "LEVEL/START/GOALS", {0, 292}, {600, 56});
    SceneObject& goals = UI::Row(panel, {0, 166}, {700, 180}, 44);
    for (Ref<Match3UIGoal>& goal : dialog.MatchGoals)
        goal = Match3UIGoal::Build(goals, {0, 0}, 174, Match3UIGoal::Shows::Needed);

    UI::Text(panel, "LEVEL/START/CHOOSE", {0, 22}, {600, 56});
    SceneObject& boosters = UI::Row(panel, {0, -108}, {760, 200}, 26);
    for (int i = 0; i < 3; ++i)
        dialog.BoosterButtons[std::size_t(i)] = StartLevelBoosterButton::Build(boosters, i);
    UI::KitButton& play = UI::GreenButton(panel, "LEVEL/START/PLAY", {0, -312}, {440, 164});
    play.Clicked.Add(dialog, &StartLevelUI::GoToMatch3);
    dialog.PlayText = play.Object().GetInChildren<Localiser>();

    SceneObject& life = UI::Area(dialog.Object(), "LifeLost", {0, 0}, {330, 300});
    Image& heart = UI::Picture(life, "icon/heart", {0, -84}, {130, 130});
    dialog.LivesText = UI::BrightText(heart.Object(), "", {0, 6}, {100, 80}, 66);
    UI::Text(UI::Balloon(life, {0, -8}, {320, 150}), "LEVEL/START/LIFE", {0, 2}, {260, 110}, 34);
    dialog.LifeLostBaloon = life;
    WindowReshaped().Add(dialog, &StartLevelUI::FindPlaceForCost);
    dialog.LiveOpsEventsBadgesPanel = LiveOpsEventsBadgesPanel::Build(dialog.Object());
    return dialog;
}

bool StartLevelUI::OpenDialog() {
    if (!Dialog::OpenDialog())
        return false;
    ShowLevel();
    Player::Instance.boosterStates = {};
    for (const Ref<StartLevelBoosterButton>& button : BoosterButtons)
        button->UpdateBoosterState();
    const bool again = Match3Game::Instance && Match3Game::Instance->Finished;
    PlayText->SetTerm(again ? "LEVEL/START/AGAIN" : "LEVEL/START/PLAY");
    ShowCost();
    FindPlaceForCost();
    if (again) {
        if (!Comfort)
            Comfort = Comfort::Build(Object());
        Comfort->Show(Match3Game::Instance->Board(),
                      std::exchange(Match3Game::Instance->Visit->LivesLost, 0));
    }
    LiveOpsEventsBadgesPanel->ActivateIfNeeded();
    return true;
}

// The shop may have been opened from here, and have lives without end; and an event may end.
void StartLevelUI::OnUpdate() {
    ShowCost();
    LiveOpsEventsBadgesPanel->HideEnded();
}

void StartLevelUI::ShowCost() {
    const bool again = Match3Game::Instance && Match3Game::Instance->Finished; // one has just been lost
    LivesText->SetText(ToText(Player::Instance.GetRealLives()));
    LifeLostBaloon->SetActive(!again && !Player::Instance.EditorLevel && Deeds::NextLossCostsLife() &&
                              Player::Instance.HasSeenTutorial(LevelVisit::LifeLostTag));
}

// Beside the panel, or below it where a window has more room there.
void StartLevelUI::FindPlaceForCost() {
    constexpr Vec2 edge = {470, 460}, size = {350, 330}; // of the panel, and of what needs room
    const Vec2 room = Object().Rect()->Size() * 0.5f - edge;
    const float beside = std::min(1.0f, room.X / size.X), below = std::min(1.0f, room.Y / size.Y);
    const float scale = std::max(beside, below);
    LifeLostBaloon->SetLocalScale(scale);
    LifeLostBaloon->Rect()->SetAnchoredPosition(beside >= below ? Vec2{-edge.X - 180 * scale, -260}
                                                                : Vec2{0, -edge.Y - 172 * scale});
}

Routine StartLevelUI::OpenAgain(Ref<StartLevelUI> dialog) {
    if (dialog->Opened)
        co_return;
    co_await Until([dialog] { return !dialog->Object().IsActive(); });
    dialog->OpenDialog();
}

void StartLevelUI::ShowLevel() {
    const std::shared_ptr<LevelViewEditor>& tested = Player::Instance.EditorLevel;
    const LevelView* level = tested ? &tested->definition : Player::Instance.Level.get();
    if (!level)
        return;
    const char* titles[] = {"LEVEL/START/NORMAL", "LEVEL/START/HARD", "LEVEL/START/SUPER_HARD"};
    UI::TitleOf(*Panel).Get<Localiser>()->SetTerm(titles[int(level->Difficulty)]);
    DressPanel(*Panel, level->Difficulty);
    SetGoals(MatchGoals, level->Goals, level->Difficulty);
}

void StartLevelUI::OnDialogOpened() {
    for (const Ref<StartLevelBoosterButton>& button : BoosterButtons) {
        button->UpdateBoosterState();
        button->ShowTutorial();
    }
}

void StartLevelUI::UpdateBoosterCounts() {
    for (const Ref<StartLevelBoosterButton>& button : BoosterButtons)
        button->UpdateBoosterCount();
}

void StartLevelUI::UpdateAndActivateBooster(int index) {
    BoosterButtons.at(std::size_t(index))->AnimateCountAndActivate();
}

bool StartLevelUI::CloseDialog() {
    if (!Dialog::CloseDialog())
        return false;
    LiveOpsEventsBadgesPanel->Close();
    return true;
}

bool StartLevelUI::toldGoals = false;

void StartLevelUI::GoToMatch3() {
    if (!Player::Instance.EditorLevel && Player::Instance.GetRealLives() < 1) {
        // An hour without end was over while this was open, and there are no others.
        GoBack();
        if (RewardHome::Instance)
            RewardHome::Instance->GetLives();
        return;
    }
    toldGoals = true;
    // The tune of a lost try fades while the doors shut.
    if (AudioManager* audio = AudioManager::Instance.Get())
        if (AudioPlayer* tune = audio->GetOldestInstance(AudioAsset::Get("level/lose")))
            VolumeTo(tune->Source(), 0, 0.7);
    SceneChange::Instance->LoadScene("Match3", false);
    CloseDialog();
}

void StartLevelUI::GoBack() {
    if (Interactable && Match3Game::Instance)
        Match3Game::Instance->Visit->LeaveScene();
    CloseDialog();
}

}
