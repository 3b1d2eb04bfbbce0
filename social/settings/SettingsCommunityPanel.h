#pragma once

#include "kit/widgets/ContentTab.h"

namespace ORVO {

// Where players meet outside the game.
class SettingsCommunityPanel : public TabContentPanel {
public:
    static SettingsCommunityPanel& Build(SceneObject& panel);
};

}
