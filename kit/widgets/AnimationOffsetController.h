#pragma once

#include "platform/SceneObject.h"

#include <string>
#include <vector>

namespace ORVO {

class Animator;

// Starts the same animation on several objects, one after the other, each time its own object appears.
class AnimationOffsetController : public Component {
public:
    struct AnimationOffsetParameters {
        Ref<ORVO::Animator> Animator;
        float Offset = 0; // seconds
        std::string TriggerName = "Activate";
    };
    std::vector<AnimationOffsetParameters> AnimatedObjects;

protected:
    void OnEnable() override;
};

namespace UI {

// What a group holds pops up, from its first piece on.
void LetPopUp(SceneObject& group);

}

}
