/*
 * Offers rewarded videos and follows each from its start to its end. Initialize fetches the
 * placements from the backend into a map by name, and IsAdAvailable weighs the feature toggle,
 * that map and the loader. ShowRewardedAd copies the placement and keeps the callback; OnUpdate
 * then watches the loader's state until the video has closed or failed, reports that, claims the
 * reward and tells the callback. `showingRewardedAd` keeps it to one video at a time, so one
 * current placement and one callback are enough.
 */
#include "session/services/AdsManager.h"

#include "platform/Engine.h"
#include "platform/Scenes.h"
#include "platform/services/GameBackend.h"
#include "session/BackendQueue.h"
#include "session/BackendSession.h"
#include "session/Player.h"
#include "session/services/GameAnalytics.h"

namespace ORVO {

Ref<AdsManager> AdsManager::Instance;

namespace {

constexpr const char* AppId = "ZOR";

const char* NameOf(AdPlacement placement) {
    switch (placement) {
    case AdPlacement::LevelWon: return "LevelWon";
    }
    return "";
}

// A description that can't be read gives empty rewards instead of an exception, so the placement
// itself is still kept.
Resources ConvertRewards(const std::string& text) {
    try {
        return FromJson<Resources>(Json::ParseOrThrow(text));
    } catch (const std::exception&) {
        return {};
    }
}

}

void AdsManager::Initialize() {
    if (!Instance) {
        Instance = Scenes::AddRoot<AdsManager>("AdsManager");
        Scenes::Persist(Instance->Object());
        Instance->loader.LoadRewardedAdIfNotAvailable();
    }
    // Read again at every login, while the component and its loader are made once and stay.
    Instance->adsEnabled = BackendSession::GetFeatureToggle("Ads");
    if (Instance->adsEnabled)
        Instance->LoadAdPlacements("");
}

// --- Where there are adverts ---

void AdsManager::LoadAdPlacements(const std::string& name) {
    Calls::GetAdPlacements call;
    // With an empty name the filter stays unset, which asks for all placements.
    if (!name.empty())
        call.Identifier = Json::Object{{"Name", name}};
    call.AppId = AppId;
    GameBackend::Get().Call(this, call.Name, ToJson(call), [this, name](const CallReply& reply) {
        if (reply.Error)
            return Log::Write("The adverts are not known: " + ErrorReport(*reply.Error));
        // The old entries go only when an answer has come, so an error leaves the known ones in
        // place. A placement that was asked for by name and is missing from the answer disappears.
        if (name.empty())
            availableAdPlacements = {};
        else
            availableAdPlacements.Remove(name);
        for (const AdPlacementDetails& placement :
             FromJson<Calls::GetAdPlacements::Answer>(reply.Result).AdPlacements)
            ProcessAdPlacement(placement);
    });
}

void AdsManager::ProcessAdPlacement(AdPlacementDetails details) {
    details.Rewards = ConvertRewards(details.RewardDescription);
    if (details.PlacementViewsRemaining.value_or(0) > 0 && details.PlacementViewsResetMinutes)
        Start(WaitBeforeRefreshAdPlacement(details.PlacementName, *details.PlacementViewsResetMinutes));
    // Copied first: the right side of the assignment is evaluated before the key, and by then
    // `details` could have lost its name to the move.
    std::string name = details.PlacementName;
    availableAdPlacements[name] = std::move(details);
}

Routine AdsManager::WaitBeforeRefreshAdPlacement(std::string name, int minutes) {
    // Two minutes are added to the time of the reset: for 30 minutes the wait is 30 * 60 + 120 =
    // 1920 seconds.
    co_await RealSeconds(minutes * 60 + 120);
    LoadAdPlacements(name);
}

const AdPlacementDetails* AdsManager::GetAdPlacementDetails(AdPlacement placement) const {
    const AdPlacementDetails* details = availableAdPlacements.Find(NameOf(placement));
    // A placement without a count of views is taken to have one left and passes; a count of 0
    // hides it.
    return details && details->PlacementViewsRemaining.value_or(1) > 0 ? details : nullptr;
}

bool AdsManager::IsAdAvailable(AdPlacement placement) {
    const AdPlacementDetails* details = GetAdPlacementDetails(placement);
    if (!adsEnabled || showingRewardedAd || !details)
        return false;
    if (loader.HasRewardedAd())
        return true;
    // The answer is still no, but the load begun here may let a later question succeed. The event
    // is sent only in this case, not when adverts are off, one is running or the placement is
    // unknown.
    loader.LoadRewardedAdIfNotAvailable();
    TrackVideoEvent("video_ad_unavailable", *details);
    return false;
}

bool AdsManager::CanShowRewardedAd(AdPlacement placement) {
    bool available = IsAdAvailable(placement);
    GameAnalytics::TrackCustomEvent("player_ad_available", {{"available", available}}, true);
    return available;
}

// --- Showing one ---

bool AdsManager::ShowRewardedAd(AdPlacement placement, std::function<void(bool)> onAdRewarded) {
    // When the loader refuses, nothing has been stored yet, and the callback is dropped without
    // being called.
    if (!IsAdAvailable(placement) || !loader.ShowRewardedAd())
        return false;
    // A copy, because a refresh or a new login may replace the map's entries while the video runs,
    // and the reports at its end need the same ids.
    currentPlacement = *GetAdPlacementDetails(placement);
    currentRewardedAdCallback = std::move(onAdRewarded);
    showingRewardedAd = true;
    ReportAdActivity(Calls::ReportAdActivity::Kind::Opened);
    TrackVideoEvent("video_ad_started", currentPlacement);
    return true;
}

void AdsManager::OnUpdate() {
    using enum RewardedAdsLoader::RewardedAdState;
    if (!showingRewardedAd || (loader.State != Closed && loader.State != Failed))
        return;
    // Cleared at once, so that the next update doesn't handle the same end again.
    showingRewardedAd = false;
    ReportAdActivity(Calls::ReportAdActivity::Kind::Closed);
    // Taken before the loader turns to the next video.
    bool rewarded = loader.LastRewardedAdRewarded;
    if (rewarded)
        BackendQueue::Ask(Calls::RewardAdActivity{currentPlacement.PlacementId, currentPlacement.RewardId},
                          *this, [this](const AdPlacementDetails& placement) {
                              // One view less: the backend knows how many are left.
                              if (availableAdPlacements.Contains(placement.PlacementName))
                                  LoadAdPlacements(placement.PlacementName);
                          });
    TrackVideoEvent(rewarded ? "video_ad_completed" : "video_ad_closed", currentPlacement);
    loader.LoadRewardedAd();
    // The member is emptied before the call, so a callback that shows another video can store a
    // new one without losing it here.
    if (auto callback = std::exchange(currentRewardedAdCallback, nullptr))
        callback(rewarded);
}

void AdsManager::ReportAdActivity(Calls::ReportAdActivity::Kind activity) {
    Calls::ReportAdActivity call{currentPlacement.PlacementId, currentPlacement.RewardId, activity};
    GameBackend::Get().Call(this, call.Name, ToJson(call), [](const CallReply&) {});
}

void AdsManager::TrackVideoEvent(const std::string& eventName, const AdPlacementDetails& placement) {
    GameAnalytics::TrackCustomEvent(eventName,
                                    {{"level", Player::Instance.CurrentLevel},
                                     {"placement", placement.PlacementName},
                                     {"reward_name", placement.RewardName}},
                                    true);
}

}
