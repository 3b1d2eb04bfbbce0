/*
 * Turns places in the world into places on the window and back, as seen from the camera's object.
 * The camera enabled last is the main one, and when it goes off, the one enabled before it
 * follows. Both directions build on `Reach`, half the height that is seen, which perspective
 * multiplies by the depth.
 */
#include "platform/Drawing.h"
#include "platform/Stages.h"

#include <algorithm>

namespace ORVO {

static std::vector<Camera*> cameras; // those that are on

Camera* Camera::Main() { return cameras.empty() ? nullptr : cameras.back(); }
void Camera::OnEnable() { cameras.push_back(this); }
void Camera::OnDisable() { std::erase(cameras, this); }

Vec2 Camera::PixelSize() const { return Stages::WindowSize(); }

float Camera::Aspect() const {
    Vec2 size = PixelSize();
    return size.X / size.Y;
}

Vec3 Camera::Forward() const { return Object().Forward(); }

// Half the angle in radians, hence 360: a field of 90 degrees reaches tan 45° = 1.
float Camera::Reach() const { return Orthographic ? HalfHeight : std::tan(FieldOfView * Pi / 360); }

Vec2 Camera::WorldToViewport(Vec3 point) const {
    Vec3 seen = Object().Rotation().Inverse() * (point - Object().Position());
    // In perspective a point beside or behind the eye counts as 0.001 before it, so nothing is
    // divided by zero.
    float height = Reach() * (Orthographic ? 1 : std::max(0.001f, seen.Z));
    return {0.5f + seen.X / (2 * height * Aspect()), 0.5f + seen.Y / (2 * height)};
}

Vec2 Camera::WorldToScreen(Vec3 point) const { return WorldToViewport(point) * PixelSize(); }

Vec3 Camera::ScreenToWorld(Vec2 point, float depth) const {
    Vec2 size = PixelSize();
    float height = Reach() * (Orthographic ? 1 : depth);
    Vec3 seen = {(2 * point.X / size.X - 1) * height * Aspect(), (2 * point.Y / size.Y - 1) * height, depth};
    return Object().Position() + Object().Rotation() * seen;
}

Ray Camera::ScreenToRay(Vec2 point) const {
    if (Orthographic)
        return {ScreenToWorld(point, 0), Forward()};
    Vec3 eye = Object().Position();
    return {eye, (ScreenToWorld(point, 1) - eye).Normalised()};
}

}
