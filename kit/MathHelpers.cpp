#include "kit/MathHelpers.h"

#include <cmath>

namespace ORVO {

Point MathHelpers::GetClampedDirection(Vec2 direction) {
    if (std::abs(direction.Y) < std::abs(direction.X))
        return {direction.X > 0 ? 1 : -1, 0};
    return {0, direction.Y > 0 ? 1 : -1};
}

}
