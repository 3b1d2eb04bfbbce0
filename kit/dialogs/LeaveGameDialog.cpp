#include "kit/dialogs/LeaveGameDialog.h"

#include "kit/Kit.h"
#include "platform/services/Device.h"

namespace ORVO {

void LeaveGameDialog::OnCreate() {
    Dialog::OnCreate();
    NavigationManager::WhenNothingIsOpen(*this, [this] { OpenDialog(); });
}

void LeaveGameDialog::LeaveGame() {
    CloseDialog();
    Device::Get().GoToBackground();
}

LeaveGameDialog& LeaveGameDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "LeaveGameDialog").Add<LeaveGameDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/LEAVE_GAME/TITLE", {940, 560});
    UI::Text(panel, "DIALOGS/LEAVE_GAME/CONTENT", {0, 50}, {760, 200});
    UI::OrangeButton(panel, "DIALOGS/LEAVE_GAME/LEAVE", {-200, -150}, {360, 140})
        .Clicked.Add(dialog, &LeaveGameDialog::LeaveGame);
    UI::GreenButton(panel, "DIALOGS/LEAVE_GAME/STAY", {200, -150}, {360, 140}).Clicked.Add(dialog, [&dialog] {
        dialog.CloseDialog();
    });
    return dialog;
}

}
