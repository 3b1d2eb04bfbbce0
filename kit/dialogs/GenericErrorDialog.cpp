#include "kit/dialogs/GenericErrorDialog.h"

#include "platform/Localisation.h"
#include "session/services/FacebookManager.h"

namespace ORVO {

Ref<GenericErrorDialog> GenericErrorDialog::Instance;

void GenericErrorDialog::OnCreate() {
    Dialog::OnCreate();
    Instance = this;
    FacebookManager::OnError.Add(*this, &GenericErrorDialog::OpenWithMessage);
    StartClosed();
}

void GenericErrorDialog::OpenWithMessage(const std::string& messageTerm, const std::string& buttonTerm) {
    MessageLocalizer->SetTerm(messageTerm);
    ButtonLocalizer->SetTerm(buttonTerm);
    OpenDialog();
}

}
