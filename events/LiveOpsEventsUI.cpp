/*
 * Opens the dialog that belongs to a player's event and keeps it for later. ShowEventIfAvailable
 * hands fitting events to OpenDialogForPlayerEvent until one opens; that method finds the dialog
 * by the event's type, or has BuildDialog make it under this object, and then shows it. Instance
 * is set when the component is created, so it can't be used earlier.
 */
#include "events/LiveOpsEventsUI.h"

#include "events/firsttry/FirstTryEventDialog.h"
#include "events/grower/FlowerPickingDialog.h"
#include "events/leaderboard/LeaderboardDialogs.h"
#include "events/shuffle/ShuffleEvent.h"
#include "events/stacker/StackerEventDialog.h"
#include "kit/Kit.h"
#include "platform/Scenes.h"
#include "session/CurrentTitle.h"
#include "session/Player.h"
#include "session/ServerTime.h"

namespace ORVO {

Ref<LiveOpsEventsUI> LiveOpsEventsUI::Instance;

// Null for a type that has no dialog. The caller then returns false and stores nothing.
static LiveOpsEventDialog* BuildDialog(LiveOpsEventType type, SceneObject& parent) {
    Building together;
    switch (type) {
    case LiveOpsEventType::FirstTry: return &FirstTryEventDialog::Build(parent);
    case LiveOpsEventType::Grower: return &FlowerPickingDialog::Build(parent);
    case LiveOpsEventType::Stacker: return &StackerEventDialog::Build(parent);
    case LiveOpsEventType::Shuffle: return &ShuffleEventDialog::Build(parent);
    case LiveOpsEventType::Leaderboard: return &LeaderboardEventDialog::Build(parent);
    default: return nullptr;
    }
}

LiveOpsEventsUI& LiveOpsEventsUI::Build(SceneObject& canvas) {
    return UI::Fill(canvas, "LiveOpsEventsUI").Add<LiveOpsEventsUI>();
}

void LiveOpsEventsUI::OnCreate() { Instance = this; }

bool LiveOpsEventsUI::ShowEventIfAvailable() {
    // After the last level nobody is invited to win more. What has been won is still shown.
    const bool hasLevel = CurrentTitle().HasLevel(Player::Instance.CurrentLevel);
    // Without full gate an event must still run by the server's clock, even a completed one. A
    // full gate passes with its time over and with no level left. If no dialog opens for an event,
    // the next one gets its turn.
    for (const PlayerEvent& event : Player::Instance.Match3Events.Events)
        if (event.ShowDialog && (hasLevel || event.Completed || event.IsFullGate()) &&
            (event.IsFullGate() ||
             BackendSession::GetServerTimeMilliseconds() < event.LiveOpsEvent.EndTime) &&
            OpenDialogForPlayerEvent(event, false))
            return true;
    return false;
}

bool LiveOpsEventsUI::OpenDialogForPlayerEvent(const PlayerEvent& event, bool openPlayDialogOnClose) {
    const LiveOpsEventType type = event.LiveOpsEvent.EventType;
    // Events of one type share a dialog, so Show has to set again whatever differs between them.
    if (!dialogs.contains(type)) {
        LiveOpsEventDialog* dialog = BuildDialog(type, Object());
        if (!dialog)
            return false;
        dialogs[type] = dialog;
    }
    dialogs[type]->Show(event, openPlayDialogOnClose);
    return true;
}

}
