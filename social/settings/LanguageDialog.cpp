#include "social/settings/LanguageDialog.h"

#include "kit/Kit.h"
#include "kit/StringUtils.h"
#include "platform/Localisation.h"
#include "session/BackendSession.h"

namespace ORVO {

bool LanguageDialog::OpenDialog() {
    if (!Dialog::OpenDialog())
        return false;
    for (const auto& [code, toggle] : LanguageToggles)
        toggle->Set(code == Localisation::Current().Code);
    return true;
}

void LanguageDialog::OnDialogClosed() {
    Dialog::OnDialogClosed();
    for (const auto& [code, toggle] : LanguageToggles)
        if (toggle->IsOn()) {
            Localisation::SetLanguage(code, true);
            StringUtils::InitializeTerms();
            BackendSession::UpdateCurrentProfileLanguage();
            return;
        }
}

LanguageDialog& LanguageDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "LanguageDialog").Add<LanguageDialog>();
    dialog.CloseOtherDialogs = false; // the settings stay behind it
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/SETTINGS/LANGUAGE", {760, 560});
    auto& group = panel.Add<ToggleGroup>();
    SceneObject& rows = UI::List(panel, {0, -34}, {600, 390}).Content->Object();
    for (const Language& language : Localisation::Languages()) {
        if (language.Disabled)
            continue;
        Toggle& toggle = UI::CheckBox(rows, UI::Plain(language.Name), {0, 0}, 560);
        toggle.Join(group);
        dialog.LanguageToggles[language.Code] = toggle;
    }
    return dialog;
}

}
