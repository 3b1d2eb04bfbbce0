/*
 * Declares a card that keeps its flowers, gift and check mark in step with the event's progress.
 */
#pragma once

#include "events/LiveOpsEventStatusBadge.h"

#include <array>

namespace ORVO {

class Image;
class RewardsPresent;

// The flower that the next won levels pick, and the gift that comes with it.
class FlowerPickingEventStatusBadge : public LiveOpsEventStatusBadge {
public:
    static FlowerPickingEventStatusBadge& Build(SceneObject& column);

    // They lie in the same place, and ShowFlower leaves one of them active.
    std::array<Ref<Image>, 3> Flowers;
    Ref<RewardsPresent> Gift;
    Ref<SceneObject> DoneCheckMark;

    void UpdateProgress(const PlayerEvent& event) override;
    void AnimateProgress(const PlayerEvent& event, const EventRewardTier* reached) override;
    // After true, completed is called later, when the next tier is shown; after false, not at all.
    bool PlayRewardAnimation(const PlayerEvent& event, const EventRewardTier& reached,
                             std::function<void()> completed) override;

private:
    void ShowFlower(int tier);
    void ShowNextTier(int id, const std::function<void()>& completed);
};

}
