#include "kit/dialogs/ConnectionErrorDialog.h"

#include "platform/Interface.h"
#include "session/PlayFabManager.h"
#include "session/services/HelpShiftManager.h"

namespace ORVO {

Ref<ConnectionErrorDialog> ConnectionErrorDialog::Instance;

void ConnectionErrorDialog::OnCreate() {
    Dialog::OnCreate();
    PlayFabManager::OnConnectionError.Add(*this, [this](const std::string& message) { OpenDialog(message); });
    Instance = this;
    StartClosed();
}

bool ConnectionErrorDialog::OpenDialog(const std::string& message) {
    bool opened = OpenDialog();
    HelpShiftManager::StoreErrorMessage(message);
    return opened;
}

void ConnectionErrorDialog::ContactSupport() {
    HelpShiftManager::OpenFAQ({{"channel", {"dd", "Error message"}}});
}

void ConnectionErrorDialog::OnDialogOpened() {
    if (HelpShiftManager::UnreadMessageCount() <= 0)
        return;
    SceneObject& badge = SupportExclamation->Object();
    badge.SetActive(true);
    badge.SetLocalScale(0);
    ScaleTo(badge, 1, 0.3).With(Ease::OutBack);
}

void ConnectionErrorDialog::OnDialogClosed() {
    Dialog::OnDialogClosed();
    PlayFabManager::ReSync();
}

}
