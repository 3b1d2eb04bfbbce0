#include "developer/RewardsTest.h"

#include "events/LiveOpsEventsBadgesPanel.h"
#include "kit/Kit.h"
#include "kit/currency/CurrencyUI.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/bars/MenuButtons.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Scenes.h"
#include "platform/services/Device.h"
#include "session/BackendSession.h"
#include "session/CurrentTitle.h"
#include "session/GameVersion.h"
#include "session/Player.h"

namespace ORVO {

Ref<RewardsTestSceneController> RewardsTestSceneController::Instance;

static int lastEventProgress = 0; // for the next time

void RewardsTestSceneController::OnStart() {
    HideLevel();
    if (lastEventProgress > 0)
        EventProgress = lastEventProgress;
    Connect();
}

void RewardsTestSceneController::HideLevel() {
    Match3::Match3Game::Instance->SelectionIndicator->SetActive(false);
    Match3::Match3UI::Instance->SkillsBar->Object().SetActive(false);
    Match3::Match3UI::Instance->MenuButtons->Object().SetActive(false);
}

void RewardsTestSceneController::Connect() {
    StatusText->SetText("Connecting...");
    BackendSession::OnLogin.Add(*this, [this] { StatusText->SetText("Connected, logging in..."); });
    BackendSession::OnDataSynced.Add(*this, &RewardsTestSceneController::OnDataSynced);
    if (BackendSession::Synced)
        OnDataSynced();
}

void RewardsTestSceneController::OnDataSynced() {
    std::string version = Device::Get().Version();
    if (!IsNewEnoughVersion(version, CurrentTitle().Globals.MinGameVersion))
        throw Error("App version is set to a unsupported version: " + version);
    ResetEvents();
    UpdateUI();
    UpdateProgress(); // the badge goes on from where it was
    Match3::Match3Game::Instance->Visit->LeavesTo = [this] { EndGameSequenceComplete(); };
}

void RewardsTestSceneController::UpdateUI() {
    Buttons->SetActive(true);
    StatusText->Object().SetActive(false);
    Match3::Match3UI::Instance->LiveOpsEventsBadgesPanel->ActivateIfNeeded();
    Match3::Match3UI::Instance->ShowLevelEndScreen();
}

void RewardsTestSceneController::ResetEvents() {
    std::vector<PlayerEvent>& events = Player::Instance.Match3Events.Events;
    if (!Player::Instance.Match3Events.Find(LiveOpsEventType::FirstTry)) // none runs for this player
        for (const LiveOpsEvent& next : CurrentTitle().Events.Events)
            if (next.EventType == LiveOpsEventType::FirstTry) {
                events.push_back({.Id = next.Id, .LiveOpsEvent = next});
                events.back().LiveOpsEvent.EndTime = BackendSession::GetServerTimeMilliseconds() + 3600'000;
                break;
            }
    for (PlayerEvent& event : events) {
        if (event.LiveOpsEvent.EventType == LiveOpsEventType::FirstTry) {
            event = {.Id = event.Id, .Progress = EventProgress, .LiveOpsEvent = event.LiveOpsEvent};
            event.Follow(event.LiveOpsEvent);
        } else {
            event.Completed = true;
            event.LiveOpsEvent.EndTime = BackendSession::GetServerTimeMilliseconds() - 1000;
        }
    }
}

void RewardsTestSceneController::UpdateProgress() {
    Match3::Match3Game::Instance->Visit->EventRewardTiers = StepEvents(
        Player::Instance.Match3Events, {.Won = true}, 1, BackendSession::GetServerTimeMilliseconds());
}

void RewardsTestSceneController::GoOn() {
    LiveOpsEventsBadgesPanel& badges = *Match3::Match3UI::Instance->LiveOpsEventsBadgesPanel;
    badges.ActivateIfNeeded();
    UpdateProgress();
    badges.EventRewardTiers = Match3::Match3Game::Instance->Visit->EventRewardTiers;
    badges.PlayProgressAnimation();
}

void RewardsTestSceneController::EndGameSequenceComplete() {
    StatusText->SetText("End game sequence complete!");
    StatusText->Object().SetActive(true);
}

void RewardsTestSceneController::ReloadScene() {
    lastEventProgress = EventProgress;
    Scenes::Load(Scenes::ActiveName());
}

void RewardsTestSceneController::AddButtons() {
    Instance = this;
    StatusText = UI::BrightText(Object(), "", {0, 0}, {1200, 80});
    SceneObject& buttons = UI::Area(Object(), "Buttons", UI::BottomRight(40, 40), {240, 220});
    auto add = [&](const char* label, UI::Place place, void (RewardsTestSceneController::*press)()) {
        UI::CreamButton(buttons, UI::Plain(label), place, {240, 100}).Clicked.Add(*this, press);
    };
    add("Next step", UI::Top(0, 0), &RewardsTestSceneController::GoOn);
    add("Reload", UI::Bottom(0, 0), &RewardsTestSceneController::ReloadScene);
    buttons.SetActive(false);
    Buttons = buttons;
}

RewardsTestSceneController& RewardsTestSceneController::Build(SceneObject& canvas) {
    auto& controller = UI::Fill(canvas, "RewardsTest").Add<RewardsTestSceneController>();
    controller.AddButtons();
    return controller;
}

// --- The other one ---

void RewardsTestSceneControllerSolo::OnStart() {
    HideLevel();
    EventProgress = 3; // the next step brings a chest
}

void RewardsTestSceneControllerSolo::UpdateUI() {
    connectButton->SetActive(false);
    RewardsTestSceneController::UpdateUI();
    CurrencyUI::Instance->Show(true);
}

void RewardsTestSceneControllerSolo::ReloadScene() { Scenes::Load(Scenes::ActiveName()); }

RewardsTestSceneControllerSolo& RewardsTestSceneControllerSolo::Build(SceneObject& canvas) {
    auto& controller = UI::Fill(canvas, "RewardsTest").Add<RewardsTestSceneControllerSolo>();
    controller.AddButtons();
    UI::KitButton& connect =
        UI::GreenButton(controller.Object(), UI::Plain("Connect"), {0, -120}, {340, 130});
    connect.Clicked.Add(controller, [&controller] { controller.Connect(); });
    controller.connectButton = connect.Object();
    return controller;
}

}
