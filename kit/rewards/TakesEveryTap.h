#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

// On a dialog that goes on with a tap anywhere. The counters that it has brought don't lead to the shop
// meanwhile.
class TakesEveryTap : public Component {};

}
