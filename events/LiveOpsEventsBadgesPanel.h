#pragma once

#include "platform/SceneObject.h"
#include "platform/Tween.h"
#include "player/events/LiveOpsEvents.h"

#include <functional>

namespace ORVO {

class LiveOpsEventStatusBadge;

// The badges of the running events, at the right of the dialogs before and after a level. It slides in with
// them.
class LiveOpsEventsBadgesPanel : public Component {
public:
    static LiveOpsEventsBadgesPanel& Build(SceneObject& parent);

    void ActivateIfNeeded(); // as the events stand now
    void HideEnded();        // that were still running then
    void Close();
    void SetInteractive(bool interactive);

    // What the level has reached, by event: for the two below.
    OrderedMap<int, EventRewardTier> EventRewardTiers;
    void PlayProgressAnimation();
    // One after the other shows what was won; then the level's end goes on.
    void PlayRewardAnimation(std::function<void()> completed);

private:
    LiveOpsEventStatusBadge* GetBadgeForEvent(const PlayerEvent& event) const;
    void ShowNextReward();
    void Arrange(); // those that show

    std::vector<Ref<LiveOpsEventStatusBadge>> badges; // from above
    std::vector<int> due;                             // events whose rewards haven't been shown
    std::function<void()> completed;
    Sequence slide; // in, or out again
};

}
