/*
 * Starts closed and publishes itself as Instance; leaving closes the dialog before the game goes
 * to the background.
 */
#include "app/dialogs/LeaveGameDialog.h"

#include "platform/services/Device.h"

namespace ORVO {

Ref<LeaveGameDialog> LeaveGameDialog::Instance;

void LeaveGameDialog::OnCreate() {
    Dialog::OnCreate();
    StartClosed();
    Instance = this;
}

void LeaveGameDialog::LeaveGame() {
    CloseDialog();
    Device::Get().GoToBackground();
}

}
