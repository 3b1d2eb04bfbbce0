#include "kit/MathHelpers.h"

#include "platform/Interface.h"
#include "platform/SceneObject.h"

namespace ORVO {

Point MathHelpers::GetClampedDirection(Vec2 direction) {
    if (std::abs(direction.Y) < std::abs(direction.X))
        return {direction.X > 0 ? 1 : -1, 0};
    return {0, direction.Y > 0 ? 1 : -1};
}

Box MathHelpers::RectTransformToScreenRect(const UiRect& rect, const Camera& camera) {
    std::array<Vec3, 4> corners = rect.WorldCorners();
    Vec2 from = camera.WorldToScreen(corners[0]), to = camera.WorldToScreen(corners[2]);
    return {from.X, from.Y, to.X - from.X, to.Y - from.Y};
}

void MathHelpers::SetGlobalScale(SceneObject& object, Vec3 scale) {
    object.SetLocalScale(1);
    Vec3 world = object.WorldScale();
    object.SetLocalScale(Vec3(scale.X / world.X, scale.Y / world.Y, scale.Z / world.Z));
}

Curve EaseTypeToCurve(EaseTypes type) {
    auto curve = [](float out, float in) { return Curve{{0, 0, 0, out}, {1, 1, in, 0}}; };
    switch (type) {
    case EaseTypes::EaseInOut: return curve(0, 0);
    case EaseTypes::EaseIn: return curve(0, 2);
    case EaseTypes::EaseOut: return curve(2, 0);
    case EaseTypes::BounceBack: return curve(-5, 0);
    case EaseTypes::Overshoot: return curve(0, -5);
    case EaseTypes::BounceBackOvershoot: return curve(-5, -5);
    case EaseTypes::Linear: break;
    }
    return curve(1, 1);
}

}
