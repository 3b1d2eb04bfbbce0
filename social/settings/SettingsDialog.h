#pragma once

#include "kit/dialogs/Dialog.h"
#include "kit/widgets/ContentTab.h"

#include <array>

namespace ORVO {

class SettingsCommunityPanel;
class SettingsMainPanel;
class SettingsProfilePanel;

// Everything that the player can set: the game, and the profile. A third page leads to other players.
class SettingsDialog : public Dialog, public ITabChangeHandler {
public:
    std::array<Ref<ContentTab>, 3> Tabs;
    Ref<SettingsMainPanel> MainPanel;
    Ref<SettingsProfilePanel> ProfilePanel;
    Ref<SettingsCommunityPanel> CommunityPanel;

    bool OpenDialog() override;
    void OnDialogOpened() override;
    void ChangeTab(int tabToChangeTo) override;

    static SettingsDialog& Build(SceneObject& canvas);
};

}
