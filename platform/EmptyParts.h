#pragma once

#include "platform/Math.h"

namespace ORVO {

struct Sprite;

// Whether next to nothing is to be seen there: of the whole picture, 0 to 1, from its lower left corner.
// Only roughly, in sixteen by sixteen cells.
bool IsEmptyAt(const Sprite& picture, Vec2 part);

}
