#include "social/settings/SettingsDialog.h"

#include "kit/Kit.h"
#include "kit/Skins.h"
#include "social/settings/LanguageDialog.h"
#include "social/settings/SettingsCommunityPanel.h"
#include "social/settings/SettingsMainPanel.h"
#include "social/settings/SettingsProfilePanel.h"

namespace ORVO {

bool SettingsDialog::OpenDialog() {
    if (!Dialog::OpenDialog())
        return false;
    MainPanel->Reset();
    ChangeTab(0);
    return true;
}

void SettingsDialog::OnDialogOpened() { MainPanel->UpdateSupportButtonState(); }

void SettingsDialog::ChangeTab(int tabToChangeTo) {
    for (int i = 0; i < int(Tabs.size()); ++i)
        Tabs[i]->SetSelected(i == tabToChangeTo);
    MainPanel->SetSelected(tabToChangeTo == 0);
    ProfilePanel->SetSelected(tabToChangeTo == 1);
    CommunityPanel->SetSelected(tabToChangeTo == 2);
}

SettingsDialog& SettingsDialog::Build(SceneObject& canvas) {
    auto& dialog = UI::Fill(canvas, "SettingsDialog").Add<SettingsDialog>();
    dialog.CloseWorldUI = true;
    SceneObject& panel = UI::DialogPanel(dialog, "DIALOGS/SETTINGS/TITLE", {1080, 860});
    SceneObject& tabs = UI::Row(panel, UI::Top(0, 106), {900, 90}, 6);
    for (const char* term : {"DIALOGS/SETTINGS/TAB_SETTINGS", "DIALOGS/SETTINGS/TAB_PROFILE",
                             "DIALOGS/SETTINGS/TAB_COMMUNITY"}) {
        int index = tabs.ChildCount();
        ContentTab& tab = UI::Tab(tabs, term, index, {300, 90});
        tab.TabChangeHandler = &dialog;
        dialog.Tabs[index] = tab;
    }
    SceneObject& pages = UI::Area(panel, "Pages", {0, -72}, {970, 622});
    UI::Dress(pages, UI::Skins::Inner);
    dialog.MainPanel = SettingsMainPanel::Build(pages);
    dialog.ProfilePanel = SettingsProfilePanel::Build(pages);
    dialog.CommunityPanel = SettingsCommunityPanel::Build(pages);
    dialog.MainPanel->LanguageDialog = LanguageDialog::Build(canvas);
    return dialog;
}

}
