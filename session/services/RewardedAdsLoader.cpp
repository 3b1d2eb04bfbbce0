/*
 * Holds a single advert and follows it through its events, which drive `State`, the mixer volume
 * and the reward flag. A finished or failed advert is not replaced by itself: the owner calls
 * LoadRewardedAdIfNotAvailable again.
 */
#include "session/services/RewardedAdsLoader.h"

#include "platform/Audio.h"
#include "platform/services/Adverts.h"

namespace ORVO {

namespace {

constexpr const char* RewardedAdUnitID = "level-won-video";
constexpr float Silence = -80;

}

// Defined here, where RewardedAdvert is a complete type, as unique_ptr needs that to delete it.
RewardedAdsLoader::RewardedAdsLoader() = default;
RewardedAdsLoader::~RewardedAdsLoader() = default;

void RewardedAdsLoader::LoadRewardedAd() {
    State = RewardedAdState::Loading;
    rewardedAd = Adverts::Get().Make(RewardedAdUnitID);
    // Closed and FailedToShow both bring the volume back to 0; without that the game would stay
    // silent after Opening.
    auto become = [this](RewardedAdState state, float volume) {
        State = state;
        Mixer::Set("masterVol", volume);
    };
    rewardedAd->Loaded.Add(*this, [this] { State = RewardedAdState::Ready; });
    rewardedAd->FailedToLoad.Add(*this, [this](const std::string&) { State = RewardedAdState::Failed; });
    rewardedAd->Opening.Add(*this, [become] { become(RewardedAdState::Playing, Silence); });
    rewardedAd->FailedToShow.Add(*this, [become](const std::string&) { become(RewardedAdState::Failed, 0); });
    rewardedAd->Earned.Add(*this, [this] { LastRewardedAdRewarded = true; });
    rewardedAd->Closed.Add(*this, [become] { become(RewardedAdState::Closed, 0); });
    rewardedAd->Load();
}

void RewardedAdsLoader::LoadRewardedAdIfNotAvailable() {
    if (!HasRewardedAd() && State != RewardedAdState::Loading)
        LoadRewardedAd();
}

bool RewardedAdsLoader::HasRewardedAd() const { return rewardedAd && rewardedAd->IsLoaded(); }

bool RewardedAdsLoader::ShowRewardedAd() {
    // Cleared even when nothing can be shown, so that an old reward isn't counted twice.
    LastRewardedAdRewarded = false;
    if (!HasRewardedAd())
        return false;
    rewardedAd->Show();
    return true;
}

}
