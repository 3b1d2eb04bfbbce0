#pragma once

#include "platform/SceneObject.h"
#include "player/events/LiveOpsEvents.h"

#include <functional>

namespace ORVO {

class EventTimer;
class ProgressBar;

// A running event beside a level's dialogs: how far the player has come in it. At the end of a level it first
// shows how things stood before, then moves on.
class LiveOpsEventStatusBadge : public Component {
public:
    LiveOpsEventType EventType = LiveOpsEventType::Grower;
    bool Interactive = true; // a click opens the event's dialog
    Ref<ORVO::ProgressBar> ProgressBar;
    Ref<EventTimer> Timer;
    Ref<SceneObject> Bow, Strap; // all hang from one ribbon: its bow, and where it goes on to the next

    virtual void UpdateProgress(const PlayerEvent& event);
    // `reached` is what the level has brought, if it has.
    virtual void AnimateProgress(const PlayerEvent& event, const EventRewardTier* reached);
    // Shows the rewards of that tier, which are the player's already, and then calls. False: it has nothing
    // to show.
    virtual bool PlayRewardAnimation(const PlayerEvent& event, const EventRewardTier& reached,
                                     std::function<void()> completed);
    void OnClick();

protected:
    template<class Badge> static Badge& BuildCard(SceneObject& column, LiveOpsEventType type) {
        auto& badge = MakeCard(column).template Add<Badge>();
        badge.EventType = type;
        badge.Furnish();
        return badge;
    }

    // The bar goes on, and is heard.
    void FillTo(int amount, int total, std::function<void()> filled = nullptr);

private:
    static SceneObject& MakeCard(SceneObject& column);
    void Furnish();
    int id = 0; // of the event
};

}
