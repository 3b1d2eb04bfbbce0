#include "developer/RewardsTest.h"

#include "events/LiveOpsEventsBadgesPanel.h"
#include "kit/Kit.h"
#include "match3/scene/display/bars/Match3UI.h"
#include "match3/scene/display/bars/MenuButtons.h"
#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/Scenes.h"
#include "platform/services/Device.h"
#include "session/CurrentTitle.h"
#include "session/GameVersion.h"
#include "session/PlayFabManager.h"
#include "session/Player.h"

namespace ORVO {

Ref<RewardsTestSceneController> RewardsTestSceneController::Instance;

static int lastEventProgress = 0; // for the next time

void RewardsTestSceneController::OnStart() {
    Instance = this;
    if (lastEventProgress > 0)
        EventProgress = lastEventProgress;
    ReloadButton->SetActive(false);
    Match3::Match3Game::Instance->SelectionIndicator->SetActive(false);
    Match3::Match3UI::Instance->SkillsBar->Object().SetActive(false);
    Match3::Match3UI::Instance->MenuButtons->Object().SetActive(false);
    StatusText->SetText("Connecting...");
    PlayFabManager::OnLogin.Add(*this, [this] { StatusText->SetText("Connected, logging in..."); });
    PlayFabManager::OnDataSynced.Add(*this, &RewardsTestSceneController::OnPlayFabDataSynced);
    if (PlayFabManager::Synced)
        OnPlayFabDataSynced();
}

void RewardsTestSceneController::OnPlayFabDataSynced() {
    std::string version = Device::Get().Version();
    if (!IsNewEnoughVersion(version, CurrentTitle().Globals.MinGameVersion))
        throw Error("App version is set to a unsupported version: " + version);
    PlayerEvent* event = ResetEvents();
    ReloadButton->SetActive(true);
    StatusText->Object().SetActive(false);
    Match3::Match3UI::Instance->LiveOpsEventsBadgesPanel->ActivateIfNeeded();
    Match3::Match3UI::Instance->ShowLevelEndScreen();
    if (event) // the badge goes on from where it was
        UpdateProgress(*event);
}

PlayerEvent* RewardsTestSceneController::ResetEvents() {
    std::vector<PlayerEvent>& events = Player::Instance.Match3Events.Events;
    if (!Player::Instance.Match3Events.Find(LiveOpsEventType::FirstTry)) // none runs for this player
        for (const LiveOpsEvent& next : CurrentTitle().Events.Events)
            if (next.EventType == LiveOpsEventType::FirstTry) {
                events.push_back({.Id = next.Id, .LiveOpsEvent = next});
                events.back().LiveOpsEvent.EndTime = PlayFabManager::GetServerTimeMilliseconds() + 3600'000;
                break;
            }
    PlayerEvent* firstTry = nullptr;
    for (PlayerEvent& event : events) {
        if (event.LiveOpsEvent.EventType == LiveOpsEventType::FirstTry) {
            event.Completed = false;
            event.Progress = EventProgress;
            firstTry = &event;
        } else {
            event.Completed = true;
            event.LiveOpsEvent.EndTime = PlayFabManager::GetServerTimeMilliseconds() - 1000;
        }
    }
    return firstTry;
}

void RewardsTestSceneController::UpdateProgress(PlayerEvent& event) {
    ++event.Progress;
    EventRewardTier reached;
    for (const EventRewardTier& tier : event.LiveOpsEvent.Tiers)
        if (tier.Amount == event.Progress) {
            reached = tier;
            event.Completed = &tier == &event.LiveOpsEvent.Tiers.back();
        }
    if (reached.Amount > 0)
        Match3::Match3Game::Instance->Visit->EventRewardTiers[event.Id] = reached;
}

void RewardsTestSceneController::ReloadScene() {
    lastEventProgress = EventProgress;
    Scenes::Load(Scenes::ActiveName());
}

RewardsTestSceneController& RewardsTestSceneController::Build(SceneObject& canvas) {
    auto& controller = UI::Fill(canvas, "RewardsTest").Add<RewardsTestSceneController>();
    controller.StatusText = UI::BrightText(controller.Object(), "", {0, 0}, {1200, 80});
    UI::KitButton& reload =
        UI::CreamButton(controller.Object(), UI::Plain("Reload"), UI::BottomRight(40, 40), {240, 100});
    reload.Clicked.Add(controller, &RewardsTestSceneController::ReloadScene);
    controller.ReloadButton = reload.Object();
    return controller;
}

}
