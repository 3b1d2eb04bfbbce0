#include "kit/widgets/Turning.h"

#include "platform/Engine.h"

namespace ORVO {

void Rotator::OnUpdate() {
    Object().SetLocalRotation(Object().LocalRotation() * Quat::Euler(Speed * Time::Frame()));
}

Image& UI::Spinner(SceneObject& parent, Place place, float size) {
    Image& wheel = Picture(parent, "icon/spinner", place, {size, size});
    wheel.Object().Add<Rotator>().Speed = {0, 0, -360};
    return wheel;
}

Image& UI::Rays(SceneObject& parent, Place place, float size, Color tint, float degreesPerSecond) {
    Image& rays = Picture(parent, "ui/rays", place, {size, size});
    rays.Shape = Image::Mode::Beams;
    rays.TakesHits = false;
    rays.Tint = tint;
    rays.Object().Add<Rotator>().Speed = {0, 0, degreesPerSecond};
    return rays;
}

}
