/*
 * Moves its object to the camera, or four fifths of the way along its view to the ground.
 */
#include "world/WorldAudioListener.h"

namespace ORVO {

void WorldAudioListener::OnUpdate() {
    Vec3 eye = WorldCamera->Position(), ahead = WorldCamera->Forward();
    if (BindToCamera)
        Object().SetPosition(eye);
    else if (ahead.Y < 0 && eye.Y > 0)
        Object().SetPosition(eye + ahead * (0.8f * eye.Y / -ahead.Y));
}

}
