#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

// Keeps the ears of the player where they hear the world from: at the camera, or on the ground that it looks
// at.
class WorldAudioListener : public Component {
public:
    Ref<SceneObject> WorldCamera;
    bool BindToCamera = true;

protected:
    void OnUpdate() override;
};

}
