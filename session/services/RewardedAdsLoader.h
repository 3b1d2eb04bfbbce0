#pragma once

#include "platform/Ref.h"

#include <memory>

namespace ORVO {

class RewardedAdvert;

// Keeps one video ready, so that an advert starts at once when the player asks for it.
class RewardedAdsLoader : public Tracked {
public:
    enum class RewardedAdState { Null, Loading, Ready, Failed, Playing, Closed };
    RewardedAdState State = RewardedAdState::Null;
    bool LastRewardedAdRewarded = false; // the last one was watched to its reward

    void LoadRewardedAd();
    void LoadRewardedAdIfNotAvailable();
    bool HasRewardedAd() const;
    bool ShowRewardedAd(); // false when there is none

    RewardedAdsLoader();
    ~RewardedAdsLoader() override;

private:
    std::unique_ptr<RewardedAdvert> rewardedAd;
};

}
