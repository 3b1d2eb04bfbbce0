#pragma once

#include "platform/SceneObject.h"

#include <vector>

namespace ORVO {

// The joints of a figure, and their muscles: whatever its owner does next, takes up or lays down, arms and
// legs get there from where they are, no faster than a person's could.
class Limbs : public Component {
public:
    // Instead of what the gesture wants of that joint in this frame.
    void Reach(SceneObject& joint, float degrees);

private:
    void OnEnable() override { appears = true; }
    void OnUpdate() override;
    void OnLateUpdate() override;

    struct Joint {
        Ref<SceneObject> Object;
        float Shown = 0, Wanted = 0;             // how it is turned, and how it should be
        float ShownBefore = 0, WantedBefore = 0; // in the last frame
    };
    void Turn(Joint& joint, float wanted) const;
    std::vector<Joint> joints;
    bool appears = true; // and is in the pose at once
};

}
