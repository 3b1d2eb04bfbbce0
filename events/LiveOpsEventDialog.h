#pragma once

#include "kit/dialogs/Dialog.h"
#include "player/events/LiveOpsEvents.h"

namespace ORVO {

class EventTimer;
struct EventFace;

// Tells about an event, and how far the player has come in it. Closed, it leads back to the next try when it
// was opened from there.
class LiveOpsEventDialog : public Dialog {
public:
    Ref<EventTimer> Timer;

    // The event is shown as it is now.
    virtual void Show(const PlayerEvent& event, bool openPlayDialogOnClose);
    bool CloseDialog() override;
    void OnClickClose();
    void OnClickPlay();
    void GoBack() override { OnClickClose(); }

protected:
    // Panel, close button, the time that is left, and the button that leads to the next level.
    static SceneObject& BuildPanel(LiveOpsEventDialog& dialog, const EventFace& face, const char* title,
                                   Vec2 size);
    void OnUpdate() override;
    Ref<SceneObject> playButton;

private:
    bool openPlayDialogOnClose = false;
    int shownEvent = 0;
};

}
