#include "kit/InputLocks.h"

#include "kit/tutorials/GameTutorials.h"

namespace ORVO {

static BusyCounter everything("All input"), backKey("Back key");

BusyCounter::Guard BlockInput(const char* holder) {
    BusyCounter::Guard guard = everything.Take(holder);
    if (GameTutorials::Instance)
        GameTutorials::Instance->UpdateBlocker(); // before the next tap
    return guard;
}
bool IsInputBlocked() { return everything.Busy(); }

BusyCounter::Guard BlockBackKey(const char* holder) { return backKey.Take(holder); }
bool IsBackKeyBlocked() { return backKey.Busy() || IsInputBlocked(); }

}
