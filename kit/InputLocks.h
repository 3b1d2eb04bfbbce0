#pragma once

#include "platform/Busy.h"

namespace ORVO {

// Keeps the player from touching anything, and the back key from doing anything, for as long as the guard is
// held: by a component, a routine, or the callback after which all goes on.
//
//     After(*this, 1, [this, input = BlockInput("hint at the harvest")] { … });
BusyCounter::Guard BlockInput(const char* holder);
bool IsInputBlocked();

// The back key alone.
BusyCounter::Guard BlockBackKey(const char* holder);
bool IsBackKeyBlocked();

}
