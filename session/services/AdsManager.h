#pragma once

#include "platform/SceneObject.h"
#include "player/calls/AccountCalls.h"
#include "session/services/RewardedAdsLoader.h"

#include <functional>
#include <optional>

namespace ORVO {

// The moments of the game at which an advert is offered. The backend knows them by these names.
enum class AdPlacement { LevelWon };

// Videos that the player may watch for a reward. The backend pays it when it hears that one was watched to
// its end; whoever has shown the video only learns whether it was. Lives as long as the game.
class AdsManager : public Component {
public:
    static Ref<AdsManager> Instance;
    static void Initialize(); // after every login

    bool CanShowRewardedAd(AdPlacement placement);
    const AdPlacementDetails* GetAdPlacementDetails(AdPlacement placement) const; // none: no advert there
    // Says whether one begins. When it is over the callback learns whether it was watched to its reward.
    bool ShowRewardedAd(AdPlacement placement, std::function<void(bool rewarded)> onAdRewarded);

protected:
    void OnUpdate() override;

private:
    void LoadAdPlacements(const std::string& name); // "": all
    void ProcessAdPlacement(AdPlacementDetails details);
    Routine WaitBeforeRefreshAdPlacement(std::string name, int minutes);
    bool IsAdAvailable(AdPlacement placement);
    void ReportAdActivity(Calls::ReportAdActivity::Kind activity);
    static void TrackVideoEvent(const std::string& eventName, const AdPlacementDetails& placement);

    bool adsEnabled = false;
    OrderedMap<std::string, AdPlacementDetails> availableAdPlacements;
    RewardedAdsLoader loader;
    bool showingRewardedAd = false;
    AdPlacementDetails currentPlacement;
    std::function<void(bool)> currentRewardedAdCallback;
};

}
