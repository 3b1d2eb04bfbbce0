#pragma once

#include "platform/SceneObject.h"
#include "player/Resource.h"

namespace ORVO {

class Image;

namespace UI {
struct Place;
}

// What an event brings to the start of a level, as a row of icons: "moves", and boosters by their strength.
class LevelStartRewardSet : public Component {
public:
    static LevelStartRewardSet& Build(SceneObject& parent, UI::Place place, int icons);

    std::vector<Ref<Image>> RewardIcons;
    void SetIcons(const Resources& resources); // as many as there are icons
};

}
