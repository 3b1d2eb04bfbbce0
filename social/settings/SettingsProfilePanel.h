#pragma once

#include "kit/widgets/ContentTab.h"

namespace ORVO {

class Button;
class TextField;

// The name under which others know the player.
class SettingsProfilePanel : public TabContentPanel {
public:
    Ref<TextField> InputField;
    Ref<Button> SubmitButton;

    void UpdateSubmitButtonInteractivity();
    void OnNameChange();

    static SettingsProfilePanel& Build(SceneObject& panel);

protected:
    void OnEnable() override;
};

}
