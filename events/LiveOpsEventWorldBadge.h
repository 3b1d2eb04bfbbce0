#pragma once

#include "platform/SceneObject.h"
#include "player/events/LiveOpsEvents.h"

namespace ORVO {

class EventTimer;

// An event at the side of the house, with the time that is left; also when the player has won it all.
class LiveOpsEventWorldBadge : public Component {
public:
    static LiveOpsEventWorldBadge& Build(SceneObject& bar, LiveOpsEventType type);

    LiveOpsEventType EventType = LiveOpsEventType::Grower;
    bool ShowOrHide();
    bool IsDone() const; // the player has won it all
    void OnClick();

private:
    void OnUpdate() override;
    const PlayerEvent* Running() const;
    Ref<EventTimer> timer;
};

}
