#pragma once

#include "base/Point.h"
#include "platform/Curve.h"
#include "platform/Math.h"

namespace ORVO {

class Camera;
class SceneObject;
class UiRect;

namespace MathHelpers {

// The step on the grid that a swipe means. Between two directions it is the vertical one.
Point GetClampedDirection(Vec2 direction);
Box RectTransformToScreenRect(const UiRect& rect, const Camera& camera); // in pixels
void SetGlobalScale(SceneObject& object, Vec3 scale);

}

// The ready-made ways from 0 to 1 that designers choose from.
enum class EaseTypes { EaseInOut, EaseIn, EaseOut, BounceBack, Overshoot, BounceBackOvershoot, Linear };
Curve EaseTypeToCurve(EaseTypes type);

}
