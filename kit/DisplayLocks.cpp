#include "kit/DisplayLocks.h"

namespace ORVO {

static BusyCounter bars("Bars"), display("Display");

BusyCounter::Guard HideBars(const char* holder) { return bars.Take(holder); }
BusyCounter::Guard HideDisplay(const char* holder) { return display.Take(holder); }
bool AreBarsHidden() { return bars.Busy() || display.Busy(); }
bool IsDisplayHidden() { return display.Busy(); }

}
