#pragma once

#include "kit/widgets/ContentTab.h"

#include <vector>

namespace ORVO {

class Button;
class Image;
class TextField;

// How others know the player: the name, and the picture.
class SettingsProfilePanel : public TabContentPanel {
public:
    struct PlayerAvatar {
        Ref<Button> Tile;
        Ref<Image> Avatar;
        Ref<SceneObject> Mark; // on the one that is chosen
    };
    std::vector<PlayerAvatar> PlayerAvatars; // as `Avatars::Names` has them
    Ref<Image> SelectedAvatarMiniature;
    Ref<TextField> InputField;
    Ref<Button> SubmitButton;

    void OnAvatarSelection(int index);
    void UpdateSubmitButtonInteractivity();
    void OnSubmitClick();

    static SettingsProfilePanel& Build(SceneObject& panel);

protected:
    void OnEnable() override;

private:
    std::string UrlOf(int index) const;
    int selected = 0;
};

}
