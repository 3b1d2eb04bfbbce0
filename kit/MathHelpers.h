#pragma once

#include "base/Point.h"
#include "platform/Math.h"

namespace ORVO::MathHelpers {

// The step on the grid that a swipe means. Between two directions it is the vertical one.
Point GetClampedDirection(Vec2 direction);

}
