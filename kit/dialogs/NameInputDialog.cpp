#include "kit/dialogs/NameInputDialog.h"

#include "base/Text.h"
#include "kit/Kit.h"
#include "platform/Controls.h"
#include "platform/Input.h"
#include "platform/services/Device.h"
#include "session/Player.h"

namespace ORVO {

namespace {

constexpr int LeastCharacters = 3, MostCharacters = 10;

}

NameInputDialog& NameInputDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "NameInputDialog").Add<NameInputDialog>();
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/NAME/TITLE", {940, 620});
    dialog.CloseButton = panel.FindBelow("Close");
    UI::Text(panel, "DIALOGS/NAME/CONTENT", {0, 130}, {760, 120});
    dialog.InputField = UI::Field(panel, "DIALOGS/NAME/HINT", {0, 10}, 560);
    dialog.SubmitButton = UI::GreenButton(panel, "DIALOGS/NAME/SUBMIT", {0, -170});
    dialog.SubmitButton->Clicked.Add(dialog, &NameInputDialog::OnSubmitClick);
    return dialog;
}

bool NameInputDialog::IsGoodName(const std::string& name) {
    return Length(Trim(name)) >= LeastCharacters && !BadWords::Get().HasBadWord(name);
}

void NameInputDialog::Shorten(TextField& field) {
    if (Length(field.Text()) > MostCharacters)
        field.Set(CutTo(field.Text(), MostCharacters));
}

void NameInputDialog::OnStart() {
    InputField->Changed.Add(*this, [this](const std::string&) { OnInputValueChanged(); });
    InputField->EndedEditing.Add(*this, [this](const std::string&) { OnEndedEditing(); });
    InputField->Set("");
    SubmitButton->Interactable = false;
}

bool NameInputDialog::OpenDialog(std::function<void()> needed) {
    CloseButton->SetActive(!needed);
    ClosedByBackKey = !needed;
    if (!Dialog::OpenDialog())
        return false;
    finishTask = std::move(needed);
    return true;
}

bool NameInputDialog::CloseDialog() {
    return (!finishTask || Player::Instance.GetPlayerName()) && Dialog::CloseDialog();
}

// Whatever is typed belongs to the field, also after a tap beside it or a name that isn't good.
void NameInputDialog::OnUpdate() {
    if (Interactable && !TextField::Focused() && Input::Touches().empty())
        InputField->Focus();
}

void NameInputDialog::OnInputValueChanged() {
    Shorten(*InputField);
    SubmitButton->Interactable = IsGoodName(InputField->Text());
}

void NameInputDialog::OnEndedEditing() {
    if (Opened && !Input::PressedNow()) // it was the Enter key
        OnSubmitClick();
}

void NameInputDialog::OnSubmitClick() {
    if (!IsGoodName(InputField->Text()))
        return;
    Player::Instance.SetPlayerName(Trim(InputField->Text()));
    CloseDialog();
}

void NameInputDialog::OnDialogClosed() {
    Dialog::OnDialogClosed();
    if (auto finish = std::exchange(finishTask, nullptr))
        finish();
}

}
