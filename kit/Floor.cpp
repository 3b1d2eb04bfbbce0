#include "kit/Floor.h"

#include "kit/InputLocks.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/dialogs/NavigationManager.h"
#include "platform/services/TestNotice.h"

namespace ORVO {

bool IsFloorFree(const Dialog* own) {
    return !IsBackKeyBlocked() && NavigationManager::Count() <= (own ? 1 : 0) && !Dialogs::AnyOpen(own) &&
           !TestNotice::IsOpen();
}

}
