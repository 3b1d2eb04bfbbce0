#pragma once

#include "kit/rewards/RewardHome.h"

namespace ORVO {

// The world as the home of rewards: it repairs, unlocks looks and plays scenes; items go to the next level.
class WorldRewards : public RewardHome {
public:
    const Sprite* GetRewardIcon(const Resource& reward) const override;
    bool CollectReward(const Resource& reward, const Sprite* icon, Vec3 from) override;
    SceneObject& ItemTarget() const override;
    SceneObject& UpgradeTarget() const override;
    bool HasLivesMail() const override;
    void GetLives() override;
    void GetDiamonds() override;
};

}
