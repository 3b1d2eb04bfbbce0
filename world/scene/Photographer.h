#pragma once

#include "platform/SceneObject.h"

#include <vector>

namespace ORVO {

class Camera;
struct Sprite;
struct StoryStage;

// Takes the pictures before which the people of the story talk: the house as it stands, whatever has been
// repaired and chosen by then, with nobody in the garden.
class Photographer : public Component {
protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void Take(const StoryStage& stage, const Sprite*& picture);

    Ref<Camera> camera; // never on: so no interface hangs before it
    std::vector<const Sprite*> photographs;
};

}
