#pragma once

#include "platform/SceneObject.h"
#include "player/Resource.h"

namespace ORVO {

struct Sprite;

// The scene in which rewards have their place, while it is there. It knows what those look like that change
// something in it, where items fly to, and where the player gets more. Elsewhere they are only counted.
class RewardHome : public Component {
public:
    static Ref<RewardHome> Instance;

    virtual const Sprite* GetRewardIcon(const Resource& reward) const = 0; // none for what it doesn't show
    virtual bool CollectReward(const Resource& reward, const Sprite* icon, Vec3 from) = 0;
    virtual SceneObject& ItemTarget() const = 0;
    virtual SceneObject& UpgradeTarget() const = 0;

    // The buttons in the currency bar.
    virtual bool HasLivesMail() const = 0; // an envelope stands in place of the plus
    virtual void GetLives() = 0;
    virtual void GetDiamonds() = 0;

protected:
    void OnCreate() override { Instance = this; }
};

}
