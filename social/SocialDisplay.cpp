#include "social/SocialDisplay.h"

#include "app/dialogs/LeaveGameDialog.h"
#include "social/lives/LivesDialog.h"
#include "social/settings/SettingsDialog.h"
#include "world/WorldUI.h"

namespace ORVO {

// From back to front.
void BuildSocialDisplay(SceneObject& canvas, WorldUI& display) {
    auto opens = [&display](VisitPopup popup, Dialog& dialog) {
        display.Popups[popup] = [&dialog] { return dialog.OpenDialog(); };
    };
    display.SettingsDialog = SettingsDialog::Build(canvas);
    display.LivesDialog = LivesDialog::Build(canvas);
    opens(VisitPopup::NoLives, *display.LivesDialog);
    LeaveGameDialog::Build(canvas);
}

}
