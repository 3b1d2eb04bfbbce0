#include "social/settings/SettingsProfilePanel.h"

#include "kit/Kit.h"
#include "kit/dialogs/NameInputDialog.h"
#include "session/Player.h"

namespace ORVO {

void SettingsProfilePanel::OnEnable() {
    InputField->Set(Player::Instance.GetPlayerName().value_or(""));
    SubmitButton->Interactable = false;
}

void SettingsProfilePanel::UpdateSubmitButtonInteractivity() {
    NameInputDialog::Shorten(*InputField);
    SubmitButton->Interactable = NameInputDialog::IsGoodName(InputField->Text());
}

void SettingsProfilePanel::OnNameChange() {
    SubmitButton->Interactable = false;
    if (InputField->Text() != Player::Instance.GetPlayerName())
        Player::Instance.SetPlayerName(InputField->Text());
}

SettingsProfilePanel& SettingsProfilePanel::Build(SceneObject& panel) {
    SceneObject& area = UI::Area(panel, "Profile", {0, 0}, {960, 620});
    auto& page = area.Add<SettingsProfilePanel>();
    UI::Text(area, "DIALOGS/SETTINGS/NAME", {0, 130}, {760, 80}, UI::Large);
    page.InputField = UI::Field(area, "DIALOGS/SETTINGS/NAME", {0, 30}, 560);
    page.InputField->Changed.Add(page,
                                 [&page](const std::string&) { page.UpdateSubmitButtonInteractivity(); });
    page.SubmitButton = UI::GreenButton(area, "DIALOGS/SETTINGS/SAVE", {0, -130});
    page.SubmitButton->Clicked.Add(page, &SettingsProfilePanel::OnNameChange);
    return page;
}

}
