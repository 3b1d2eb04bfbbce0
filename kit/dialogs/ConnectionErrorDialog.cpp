#include "kit/dialogs/ConnectionErrorDialog.h"

#include "platform/Files.h"
#include "platform/Interface.h"
#include "platform/Localisation.h"
#include "session/BackendSession.h"
#include "session/services/Support.h"

namespace ORVO {

void ConnectionErrorDialog::OnCreate() {
    Dialog::OnCreate();
    BackendSession::OnConnectionError.Add(*this, [this](const std::string& message) { OpenDialog(message); });
}

bool ConnectionErrorDialog::OpenDialog(const std::string& message) {
    // What the player does about it is another thing when there is no room to save the game.
    bool isDiskFull = Files::FreeMegabytes() < 1;
    TitleLocalizer->SetTerm(isDiskFull ? "DIALOGS/DISK_FULL/TITLE" : "DIALOGS/CONNECTION_ERROR/TITLE");
    ContentLocalizer->SetTerm(isDiskFull ? "DIALOGS/DISK_FULL/CONTENT" : "DIALOGS/CONNECTION_ERROR/CONTENT");
    bool opened = OpenDialog();
    Support::StoreErrorMessage(message);
    return opened;
}

void ConnectionErrorDialog::ContactSupport() { Support::OpenFAQ({{"channel", {"dd", "Error message"}}}); }

void ConnectionErrorDialog::OnDialogOpened() {
    if (Support::UnreadMessageCount() <= 0)
        return;
    SceneObject& badge = SupportExclamation->Object();
    badge.SetActive(true);
    badge.SetLocalScale(0);
    ScaleTo(badge, 1, 0.3).With(Ease::OutBack);
}

void ConnectionErrorDialog::OnDialogClosed() {
    Dialog::OnDialogClosed();
    BackendSession::ReSync();
}

}
