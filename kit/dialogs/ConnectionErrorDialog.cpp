/*
 * Tells the player that the backend failed, or that there is no room to save the game. It opens
 * itself on the session's error signal, keeps the message for support and asks for a new sync once
 * it has closed, so its closing is what starts the recovery.
 */
#include "kit/dialogs/ConnectionErrorDialog.h"

#include "kit/Kit.h"
#include "platform/Interface.h"
#include "platform/Localisation.h"
#include "session/BackendQueue.h"
#include "session/BackendSession.h"
#include "session/services/Support.h"

namespace ORVO {

void ConnectionErrorDialog::OnCreate() {
    Dialog::OnCreate();
    BackendSession::OnConnectionError.Add(*this, [this](const std::string& message) { OpenDialog(message); });
}

// The texts are chosen before it opens. An error that comes while it is open changes them too,
// though the result is then false.
bool ConnectionErrorDialog::OpenDialog(const std::string& message) {
    // What the player does about it is another thing when there is no room to save the game.
    const bool isDiskFull = BackendQueue::IsDiskFull();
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

// Runs when the dialog has gone; the base first switches it off and calls OnDialogClosedAction,
// and only then does the sync start.
void ConnectionErrorDialog::OnDialogClosed() {
    Dialog::OnDialogClosed();
    BackendSession::ReSync();
}

ConnectionErrorDialog& ConnectionErrorDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "ConnectionErrorDialog").Add<ConnectionErrorDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/CONNECTION_ERROR/TITLE", {980, 620}, false);
    // Taken before the content text is added, while the title's is the one to be found.
    dialog.TitleLocalizer = panel.GetInChildren<Localiser>();
    dialog.ContentLocalizer =
        UI::Text(panel, "DIALOGS/CONNECTION_ERROR/CONTENT", {0, 60}, {800, 220}).Get<Localiser>();
    UI::GreenButton(panel, "DIALOGS/CONNECTION_ERROR/BUTTON", {190, -170}, {340, 140})
        .Clicked.Add(dialog, [&dialog] { dialog.CloseDialog(); });
    UI::KitButton& help =
        UI::OrangeButton(panel, "DIALOGS/CONNECTION_ERROR/SUPPORT", {-190, -170}, {340, 140});
    help.Clicked.Add(dialog, &ConnectionErrorDialog::ContactSupport);
    dialog.SupportExclamation = UI::Badge(help.Object(), {150, 60});
    dialog.SupportExclamation->Object().SetActive(false);
    return dialog;
}

}
