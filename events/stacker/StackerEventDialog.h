#pragma once

#include "events/LiveOpsEventDialog.h"

#include <array>
#include <vector>

namespace ORVO {

class Image;
class LevelStartRewardSet;

// What a streak of won levels brings to the next one, the longer the more, and how far the player's own has
// come.
class StackerEventDialog : public LiveOpsEventDialog {
public:
    static StackerEventDialog& Build(SceneObject& parent);

    struct StackerEventRewardTier {
        Ref<SceneObject> Object, Glow, Checkmark; // the last two for the one that is held
        Ref<LevelStartRewardSet> RewardIconSet;
        std::vector<Ref<Image>> ProgressSteps; // a win each
    };
    std::array<StackerEventRewardTier, 3> RewardTiers;

    void Show(const PlayerEvent& event, bool openPlayDialogOnClose) override;
};

}
