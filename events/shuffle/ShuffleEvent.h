/*
 * Gives the shuffle event its own badge and dialog, each made by a static Build on top of the
 * shared live event classes.
 */
#pragma once

#include "events/LiveOpsEventDialog.h"
#include "events/LiveOpsEventStatusBadge.h"

namespace ORVO {

// Says whether a free shuffle has been earned.
class ShuffleEventStatusBadge : public LiveOpsEventStatusBadge {
public:
    static ShuffleEventStatusBadge& Build(SceneObject& column);

    void UpdateProgress(const PlayerEvent& event) override;
    void AnimateProgress(const PlayerEvent& event, const EventRewardTier* reached) override;
};

class ShuffleEventDialog : public LiveOpsEventDialog {
public:
    static ShuffleEventDialog& Build(SceneObject& parent);
};

}
