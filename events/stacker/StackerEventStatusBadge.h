#pragma once

#include "events/LiveOpsEventStatusBadge.h"

namespace ORVO {

class Image;
class LevelStartRewardSet;

// The picnic basket that a streak of won levels fills, and what it brings to the next level.
class StackerEventStatusBadge : public LiveOpsEventStatusBadge {
public:
    static StackerEventStatusBadge& Build(SceneObject& column);

    Ref<Image> Basket;
    Ref<LevelStartRewardSet> RewardIconSet;

    void UpdateProgress(const PlayerEvent& event) override;
    void AnimateProgress(const PlayerEvent& event, const EventRewardTier* reached) override;

private:
    void SetTier(const PlayerEvent& event);
    int currentTier = 0;
};

// Each tier has a fuller one; the first is for a streak without any.
const char* BasketPicture(int tier);

}
