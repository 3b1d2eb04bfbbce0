#pragma once

#include "platform/Busy.h"

namespace ORVO {

// What stands around the picture of the world slides away for as long as somebody holds one of these, and
// comes back when nobody does.
//
//     bars = HideBars("story book");
BusyCounter::Guard HideBars(const char* holder);    // the buttons that lead on
BusyCounter::Guard HideDisplay(const char* holder); // and everything else around the picture
bool AreBarsHidden();
bool IsDisplayHidden();

}
