#pragma once

#include "platform/SceneObject.h"
#include "platform/Tween.h"

namespace ORVO {

class Image;
class Localiser;

}

namespace ORVO::Match3 {

// A card that says what the selected tool does. It lies over the goals, which are dimmed meanwhile.
class PowerUpTutorial : public Component {
public:
    static PowerUpTutorial& Build(SceneObject& layer);

    Ref<Localiser> Title, Description;

    void SetSelectedPowerUp(int powerup);
    Tween Fade(float alpha, double seconds); // all of it
};

}
