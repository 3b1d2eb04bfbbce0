#pragma once

#include "events/LiveOpsEventStatusBadge.h"

namespace ORVO {

class Image;

// The chest that the next levels won at the first try fill. A full one opens at the end of the level.
class FirstTryEventStatusBadge : public LiveOpsEventStatusBadge {
public:
    static FirstTryEventStatusBadge& Build(SceneObject& column);

    Ref<Image> Chest;

    void UpdateProgress(const PlayerEvent& event) override;
    void AnimateProgress(const PlayerEvent& event, const EventRewardTier* reached) override;
    bool PlayRewardAnimation(const PlayerEvent& event, const EventRewardTier& reached,
                             std::function<void()> completed) override;

private:
    void ShowNextTier(const PlayerEvent& event);
    int currentTier = 0;
};

}
