#include "kit/dialogs/GenericErrorDialog.h"

#include "kit/dialogs/Dialogs.h"
#include "platform/Localisation.h"
#include "session/services/SocialLogin.h"

namespace ORVO {

void GenericErrorDialog::OnCreate() {
    Dialog::OnCreate();
    SocialLogin::OnError.Add(*this, &GenericErrorDialog::OpenWithMessage);
}

void GenericErrorDialog::Tell(const std::string& messageTerm) {
    if (auto* dialog = Dialogs::Find<GenericErrorDialog>())
        dialog->OpenWithMessage(messageTerm, "DIALOGS/GENERIC_ERROR/BUTTON");
}

void GenericErrorDialog::OpenWithMessage(const std::string& messageTerm, const std::string& buttonTerm) {
    MessageLocalizer->SetTerm(messageTerm);
    ButtonLocalizer->SetTerm(buttonTerm);
    OpenDialog();
}

}
