#pragma once

#include "kit/widgets/TooltipBalloon.h"
#include "player/Resource.h"

namespace ORVO {

// A balloon that shows what can be won where it points: the prizes of a place, the rewards of a step.
//
//     auto& balloon = RewardsBalloon::Build(dialog.Object());
//     chest.Clicked.Add(balloon, [&] { balloon.Open(*chest.Object().Rect(), tier.Rewards); });
class RewardsBalloon : public TooltipBalloon {
public:
    float MinWidth = 150, AdditionalWidthPerReward = 93;
    enum class TipPosition { Top, Bottom };

    // The tap that has closed it doesn't open it again at the same place.
    void Open(const UiRect& target, const Resources& rewards);
    void SetRewards(const Resources& rewards);
    void SetBalloonTipPosition(TipPosition position);

    static RewardsBalloon& Build(SceneObject& parent);

protected:
    void OnUpdate() override;

private:
    Ref<const UiRect> target;
    double closeTime = -1;
    bool wasOpen = false;
};

}
