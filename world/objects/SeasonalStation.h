#pragma once

#include "platform/Tween.h"
#include "world/objects/UpgradeGroup.h"

namespace ORVO {

class SpriteRenderer;

// A plant that is drawn in the stages of its growth.
class SeasonalGrower : public Component {
public:
    std::vector<const Sprite*> GrowSprites; // from the seedling on
    void SetGrowthFraction(float fraction);
};

// A bed of herbs or vegetables. It is changed like any other decoration, and a tap harvests it. What is sown
// anew shoots up at once, for in this garden everything is always ripe.
class SeasonalStation : public UpgradeGroup {
public:
    bool TeachesHarvest = false; // the first one that the player is shown how to harvest

    void SetChoice(int index, bool instant) override;
    void OnPointerRelease(float pressTime) override;
    void Harvest();

private:
    Tween Grow(double seconds);
    void UpdateGrowers(float fraction);
    Tween growing;
};

}
