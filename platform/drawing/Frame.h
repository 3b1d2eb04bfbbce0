#pragma once

#include "platform/drawing/DrawList.h"

namespace ORVO {

// Everything in the scenes that can be seen now, as this camera sees it.
const DrawList& ListFrame(const Camera& camera);

}
