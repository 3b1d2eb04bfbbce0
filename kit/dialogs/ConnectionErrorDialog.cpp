#include "kit/dialogs/ConnectionErrorDialog.h"

#include "base/Text.h"
#include "platform/Interface.h"
#include "session/PlayFabManager.h"
#include "session/Player.h"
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
    StoreErrorMessage(message);
    return opened;
}

void ConnectionErrorDialog::StoreErrorMessage(const std::string& message) {
    auto& messages = Player::GetLocalSaveData().ErrorMessages;
    messages.insert(messages.begin(), PlayFabManager::GetServerTimeText() + " - " + CutTo(message, 256));
    if (messages.size() > 5)
        messages.resize(5);
    Player::SaveLocalData();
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
