/*
 * Shows a running event in the house as an icon with a clock. Running decides by the player's
 * events, the server's time and the player's level; showing, clicking and the question whether all
 * is won each ask it anew, so none of them relies on an event that has ended meanwhile.
 */
#include "events/LiveOpsEventWorldBadge.h"

#include "events/EventTimer.h"
#include "events/LiveOpsEventsUI.h"
#include "kit/Kit.h"
#include "session/CurrentTitle.h"
#include "session/Player.h"
#include "session/ServerTime.h"

namespace ORVO {

static const char* BadgeOf(LiveOpsEventType type) {
    switch (type) {
    case LiveOpsEventType::FirstTry: return "item/chest-teal";
    case LiveOpsEventType::Grower: return "event/flower-1";
    case LiveOpsEventType::Stacker: return "event/basket-3";
    // Shuffle ends up here, as would a type that has no picture of its own yet.
    default: return "icon/shuffle";
    }
}

LiveOpsEventWorldBadge& LiveOpsEventWorldBadge::Build(SceneObject& bar, LiveOpsEventType type) {
    SceneObject& place = UI::Area(bar, "EventBadge", {0, 0}, {190, 176});
    auto& badge = place.Add<LiveOpsEventWorldBadge>();
    badge.EventType = type;
    UI::KitButton& button = UI::IconButton(place, BadgeOf(type), {0, 16}, 144);
    button.Clicked.Add(badge, &LiveOpsEventWorldBadge::OnClick);
    badge.timer = EventTimer::Build(place, UI::Bottom(6, -4), 178);
    return badge;
}

const PlayerEvent* LiveOpsEventWorldBadge::Running() const {
    const PlayerEvent* event = Player::Instance.Match3Events.Find(EventType);
    // An end time of 1000 still runs at 999, but no longer at 1000. Without a level to play, the
    // event doesn't count as running even before its end.
    bool runs = event && BackendSession::GetServerTimeMilliseconds() < event->LiveOpsEvent.EndTime &&
                CurrentTitle().HasLevel(Player::Instance.CurrentLevel);
    return runs ? event : nullptr;
}

bool LiveOpsEventWorldBadge::ShowOrHide() {
    const PlayerEvent* event = Running();
    if (event)
        timer->EndTime = event->LiveOpsEvent.EndTime;
    Object().SetActive(event);
    return event;
}

bool LiveOpsEventWorldBadge::IsDone() const {
    const PlayerEvent* event = Running();
    return event && event->Completed;
}

void LiveOpsEventWorldBadge::OnUpdate() { ShowOrHide(); }

void LiveOpsEventWorldBadge::OnClick() {
    const PlayerEvent* event = Running();
    if (LiveOpsEventsUI* events = LiveOpsEventsUI::Instance.Get(); events && event)
        events->OpenDialogForPlayerEvent(*event, false);
}

}
