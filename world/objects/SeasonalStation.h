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

// A bed of herbs or vegetables. It is changed like any other decoration; what is sown anew shoots up at once,
// for in this garden everything is always ripe.
class SeasonalStation : public UpgradeGroup {
public:
    void SetChoice(int index, bool instant) override;

private:
    void UpdateGrowers(float fraction);
    Tween growing;
};

}
