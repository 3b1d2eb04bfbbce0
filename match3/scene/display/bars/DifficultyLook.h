#pragma once

#include <string>
#include <string_view>

namespace ORVO {

class SceneObject;

}

namespace ORVO::Match3 {

enum class LevelDifficulty;

// Hard levels have their displays and dialogs in red, super hard ones in purple.

std::string InLook(std::string_view picture, LevelDifficulty difficulty); // "ui/panel" gives "ui/panel-hard"
void DressPanel(SceneObject& panel, LevelDifficulty difficulty);          // one of the kit, with its title

}
