#include "kit/dialogs/MessageDialog.h"

#include "platform/Animator.h"

namespace ORVO {

void MessageDialog::OpenDialog() {
    Object().SetActive(true);
    Get<Animator>()->SetTrigger("Open");
}

void MessageDialog::CloseDialog() {
    if (OnClose)
        OnClose();
    Get<Animator>()->SetTrigger("Close");
}

void MessageDialog::ListClipEvents(ClipEvents& events) {
    events.Knows("OnDialogOpened", [] {});
    events.Needs("OnDialogClosed", [this] { Object().SetActive(false); });
}

}
