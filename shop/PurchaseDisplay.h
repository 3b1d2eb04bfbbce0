#pragma once

#include "platform/Busy.h"
#include "platform/SceneObject.h"

namespace ORVO {

// What the player sees of a purchase besides its goods: that the store is being asked, and what has become of
// it when it didn't go as usual.
class PurchaseDisplay : public Component {
public:
    static PurchaseDisplay& Build(SceneObject& canvas);
    static bool HasArrived; // goods that nobody waited for any more; until the player has been told

protected:
    void OnCreate() override;

private:
    Ref<SceneObject> LoadingOverlay;
    BusyCounter::Guard backKey;
};

}
