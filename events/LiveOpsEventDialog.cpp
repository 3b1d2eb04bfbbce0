/*
 * Holds what the event dialogs share: a panel with face, clock, close and play button, and the
 * ways out of it. BuildPanel has to come before Show, which writes the end time into the timer
 * made there. The close button, the play button and the end of the event all lead to CloseDialog,
 * which reports the event as seen.
 */
#include "events/LiveOpsEventDialog.h"

#include "events/EventFace.h"
#include "events/EventTimer.h"
#include "events/LiveOpsEventsUI.h"
#include "kit/Kit.h"
#include "session/Deeds.h"
#include "session/ServerTime.h"

namespace ORVO {

void LiveOpsEventDialog::Show(const PlayerEvent& event, bool newOpenPlayDialogOnClose) {
    openPlayDialogOnClose = newOpenPlayDialogOnClose;
    Timer->EndTime = event.LiveOpsEvent.EndTime;
    shownEvent = event.Id;
    OpenDialog();
}

// Now the player has seen it. Who is interrupted before finds it again.
bool LiveOpsEventDialog::CloseDialog() {
    // When the base refuses to close, the event isn't marked as seen, and the false also stops
    // OnClickPlay before it goes on to the level.
    if (!Dialog::CloseDialog())
        return false;
    Deeds::ShowEvent(shownEvent);
    return true;
}

void LiveOpsEventDialog::OnClickClose() {
    if (openPlayDialogOnClose)
        OnClickPlay();
    else
        CloseDialog();
}

void LiveOpsEventDialog::OnClickPlay() {
    if (!CloseDialog())
        return;
    if (LiveOpsEventsUI* events = LiveOpsEventsUI::Instance.Get())
        events->Played();
}

// Over, there is nothing left to play for. What has been reached may still be looked at.
void LiveOpsEventDialog::OnUpdate() {
    // A dialog that has hidden its play button stays open after the end.
    if (Opened && playButton->IsActive() && Timer->EndTime <= BackendSession::GetServerTimeMilliseconds())
        OnClickClose();
}

SceneObject& LiveOpsEventDialog::BuildPanel(LiveOpsEventDialog& dialog, const EventFace& face,
                                            const char* title, Vec2 size) {
    dialog.CloseWorldUI = true;
    SceneObject& panel = UI::DialogPanel(dialog, title, size, false);
    face.PutOn(panel);
    UI::CloseButton(panel).Clicked.Add(dialog, &LiveOpsEventDialog::OnClickClose);
    dialog.Timer = EventTimer::Build(panel, UI::Top(0, 104), 260);
    UI::KitButton& play = UI::GreenButton(panel, "DIALOGS/EVENTS/PLAY", UI::Bottom(0, 44), {390, 140});
    play.Clicked.Add(dialog, &LiveOpsEventDialog::OnClickPlay);
    dialog.playButton = play.Object();
    return panel;
}

}
