#include "kit/Floor.h"

#include "kit/InputLocks.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/NavigationManager.h"
#include "platform/services/TestNotice.h"

namespace ORVO {

bool IsFloorFree() {
    return !IsBackKeyBlocked() && NavigationManager::Count() == 0 && !Dialogs::AnyOpen() &&
           !TestNotice::IsOpen();
}

}
