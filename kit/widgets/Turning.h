#pragma once

#include "kit/Kit.h"

namespace ORVO {

class Rotator : public Component {
public:
    Vec3 Speed; // degrees a second about its own axes

protected:
    void OnUpdate() override;
};

// Below what turns: a word for whoever has waited for some seconds. Without a connection it takes half a
// minute until the game gives up.
class SlowAnswerNote : public Component {
public:
    Ref<SceneObject> Note;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override;

private:
    double waited = 0;
};

namespace UI {

// Turns for as long as something is on its way.
Image& Spinner(SceneObject& parent, Place place, float size = 120);
// The same over a picture: a plate with these words. Switched off while nothing is awaited.
SceneObject& SlowAnswerPlate(SceneObject& parent, Place place);
// In the middle of a list that is still empty, with a `SlowAnswerNote`.
Image& ListSpinner(SceneObject& parent);
// Light that turns behind what is won or offered.
Image& Rays(SceneObject& parent, Place place, float size, Color tint, float degreesPerSecond = 9);

}

}
