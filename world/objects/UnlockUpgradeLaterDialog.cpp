/*
 * Tells the player with a picture and a button that something won has to wait. Build lays out the
 * panel under the canvas and keeps the picture's slot in UpgradeIcon, which OpenWithIcon fills
 * each time; the button just closes the dialog.
 */
#include "world/objects/UnlockUpgradeLaterDialog.h"

#include "kit/Kit.h"

namespace ORVO {

void UnlockUpgradeLaterDialog::OpenWithIcon(const Sprite* icon) {
    OpenDialog();
    UpgradeIcon->Picture = icon;
}

UnlockUpgradeLaterDialog& UnlockUpgradeLaterDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "UnlockUpgradeLaterDialog").Add<UnlockUpgradeLaterDialog>();
    dialog.CloseWorldUI = true;
    dialog.CloseOtherDialogs = false; // more may wait on the star pass
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/UPGRADE_LATER/TITLE", {900, 720});
    dialog.UpgradeIcon = UI::Slot(panel, "ui/slot", {0, 124}, 250);
    UI::Text(panel, "DIALOGS/UPGRADE_LATER/DESC", {0, -74}, {740, 110});
    UI::GreenButton(panel, "DIALOGS/UPGRADE_LATER/BUTTON", {0, -230}).Clicked.Add(dialog, [&dialog] {
        dialog.CloseDialog();
    });
    return dialog;
}

}
