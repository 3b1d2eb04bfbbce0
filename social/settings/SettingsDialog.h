#pragma once

#include "kit/dialogs/Dialog.h"
#include "kit/widgets/ContentTab.h"

#include <array>

namespace ORVO {

class SettingsMainPanel;
class SettingsProfilePanel;

// Everything that the player can set, on two pages: the game, and the player's profile.
class SettingsDialog : public Dialog, public ITabChangeHandler {
public:
    std::array<Ref<ContentTab>, 2> Tabs;
    Ref<SettingsMainPanel> MainPanel;
    Ref<SettingsProfilePanel> ProfilePanel;

    bool OpenDialog() override;
    void OnDialogOpened() override;
    void ChangeTab(int tabToChangeTo) override;

    static SettingsDialog& Build(SceneObject& canvas);
};

}
