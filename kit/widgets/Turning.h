#pragma once

#include "kit/Kit.h"

namespace ORVO {

class Rotator : public Component {
public:
    Vec3 Speed; // degrees a second about its own axes

protected:
    void OnUpdate() override;
};

namespace UI {

// Turns for as long as something is on its way.
Image& Spinner(SceneObject& parent, Place place, float size = 120);
// Light that turns behind what is won or offered.
Image& Rays(SceneObject& parent, Place place, float size, Color tint, float degreesPerSecond = 9);

}

}
