#pragma once

#include "kit/dialogs/Dialog.h"
#include "player/events/LiveOpsEvents.h"

namespace ORVO {

class EventTimer;
struct EventFace;

// Tells about an event, and how far the player has come in it. Closed, it leads on to where it was opened
// from: to the next try, or to whatever else a visit's start has to show.
class LiveOpsEventDialog : public Dialog {
public:
    Ref<EventTimer> Timer;

    // The event is shown as it is now.
    virtual void Show(const PlayerEvent& event, bool openPlayDialogOnClose, bool fromWorldEnter);
    void OnClickClose();
    void OnClickPlay();
    void GoBack() override { OnClickClose(); }
    void OnDialogClosed() override;

protected:
    // Panel, close button, the time that is left, and the button that leads to the next level.
    static SceneObject& BuildPanel(LiveOpsEventDialog& dialog, const EventFace& face, const char* title,
                                   Vec2 size);
    void OnUpdate() override;
    Ref<SceneObject> playButton;
    bool fromWorldEnter = false; // the visit goes on when it closes

private:
    bool openPlayDialogOnClose = false;
};

}
