#include "kit/dialogs/GenericErrorDialog.h"

#include "kit/Kit.h"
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

GenericErrorDialog& GenericErrorDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "GenericErrorDialog").Add<GenericErrorDialog>();
    dialog.CloseOtherDialogs = false; // the player goes on where they were
    SceneObject& panel = UI::DialogPanel(dialog, "", {900, 520}, false);
    dialog.MessageLocalizer =
        UI::Text(panel, "DIALOGS/GENERIC_ERROR/CONTENT", {0, 60}, {740, 220}).Get<Localiser>();
    UI::KitButton& ok = UI::GreenButton(panel, "DIALOGS/GENERIC_ERROR/BUTTON", {0, -140}, {340, 140});
    ok.Clicked.Add(dialog, [&dialog] { dialog.CloseDialog(); });
    dialog.ButtonLocalizer = ok.Object().GetInChildren<Localiser>();
    return dialog;
}

}
