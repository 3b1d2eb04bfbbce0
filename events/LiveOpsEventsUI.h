#pragma once

#include "platform/SceneObject.h"
#include "platform/Signal.h"
#include "player/events/LiveOpsEvents.h"

#include <map>

namespace ORVO {

class LiveOpsEventDialog;

// The dialogs of the events in a scene: one for each kind, made when it is needed first. Badges open them,
// and so does a visit's start.
class LiveOpsEventsUI : public Component {
public:
    static Ref<LiveOpsEventsUI> Instance; // of the scene
    static LiveOpsEventsUI& Build(SceneObject& canvas);

    Signal<> Played; // a dialog leads on to the next try

    bool ShowEventIfAvailable(); // the first that runs and hasn't been shown
    bool OpenDialogForPlayerEvent(const PlayerEvent& event, bool openPlayDialogOnClose);

protected:
    void OnCreate() override;

private:
    std::map<LiveOpsEventType, Ref<LiveOpsEventDialog>> dialogs;
};

}
