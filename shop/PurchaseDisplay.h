#pragma once

#include "platform/Busy.h"
#include "platform/SceneObject.h"
#include "player/Resource.h"
#include "shop/DialogsBelow.h"

namespace ORVO {

class Image;
class UnpackPresentDialog;

// What the player sees of a purchase: that the store is being asked, a present with what was bought, and what
// has become of it when it didn't go as usual.
class PurchaseDisplay : public Component {
public:
    static PurchaseDisplay& Build(SceneObject& canvas);
    // Out of its picture in the shop. The goods are the player's already.
    bool Unpack(Image& picture, const Resources& goods);
    bool IsUnpacking() const;
    static bool HasArrived; // goods that nobody waited for any more; until the player has been told

protected:
    void OnCreate() override;

private:
    Ref<SceneObject> LoadingOverlay;
    Ref<UnpackPresentDialog> Present;
    BusyCounter::Guard backKey;
    DialogsBelow below;
};

}
