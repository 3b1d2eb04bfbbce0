#pragma once

#include "platform/Math.h"
#include "platform/SceneObject.h"

#include <array>

namespace ORVO {

class Image;

namespace UI {
class KitButton;
}

}

namespace ORVO::Match3 {

enum class LevelDifficulty;

// The little menu of a level: one button that fans out three more, for sound, music and the way out.
class MenuButtons : public Component {
public:
    static MenuButtons& Build(SceneObject& canvas);

    Ref<UI::KitButton> ToggleButton, SoundButton, MusicButton, ExitButton;
    Ref<Image> SoundToggleSprite, MusicToggleSprite; // crossed out: it is off

    void SetSkin(LevelDifficulty difficulty);
    void OnToggleClick();
    void OnSoundClick();
    void OnMusicClick();
    void OnExitClick();
    void OpenButtons();
    void CloseButtons();

protected:
    void OnStart() override;

private:
    bool InputIsLocked() const; // a tutorial shows
    void DeactivateButtons();
    std::array<SceneObject*, 3> Fan() const;

    bool opened = false;
    std::array<Vec3, 3> openPositions; // of the three buttons
};

}
