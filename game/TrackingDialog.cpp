/*
 * Splits closing in two: the first OnDialogClosed marks the panel as hidden and calls Hidden, the
 * second goes on to Dialog and ends it.
 */
#include "game/TrackingDialog.h"

#include "kit/Kit.h"
#include "platform/Animator.h"

namespace ORVO {

void TrackingDialog::HideDialog() {
    if (Animator && !dialogHidden)
        Animator->SetTrigger("Close");
}

void TrackingDialog::OnDialogClosed() {
    if (std::exchange(dialogHidden, true))
        return Dialog::OnDialogClosed();
    // Let go before Hidden is called, so that HideDialog has nothing left to trigger.
    Animator = nullptr;
    if (Hidden)
        Hidden();
}

TrackingDialog& TrackingDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "TrackingDialog").Add<TrackingDialog>();
    dialog.ClosedByBackKey = false;
    SceneObject& panel = UI::DialogPanel(dialog, "", {900, 520}, false);
    UI::Text(panel, "DIALOGS/TRACKING/DESC", {0, 60}, {740, 220});
    UI::GreenButton(panel, "DIALOGS/TRACKING/CONTINUE", {0, -140}, {340, 140})
        .Clicked.Add(dialog, &TrackingDialog::HideDialog);
    return dialog;
}

}
