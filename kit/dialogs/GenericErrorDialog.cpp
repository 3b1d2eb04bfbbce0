#include "kit/dialogs/GenericErrorDialog.h"

#include "platform/Localisation.h"

namespace ORVO {

Ref<GenericErrorDialog> GenericErrorDialog::Instance;

void GenericErrorDialog::OnCreate() {
    Dialog::OnCreate();
    Instance = this;
    StartClosed();
}

void GenericErrorDialog::OpenWithMessage(const std::string& messageTerm, const std::string& buttonTerm,
                                         std::function<void()> closed) {
    MessageLocalizer->SetTerm(messageTerm);
    ButtonLocalizer->SetTerm(buttonTerm);
    callback = std::move(closed);
    OpenDialog();
}

void GenericErrorDialog::OnDialogClosed() {
    if (callback) {
        auto call = callback;
        call();
    }
    Dialog::OnDialogClosed();
}

}
