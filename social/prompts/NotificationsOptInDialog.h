#pragma once

#include "kit/dialogs/Dialog.h"

namespace ORVO {

// Asks whether the game may tell when lives are full again. It has no turn of its own at the moment.
class NotificationsOptInDialog : public Dialog {
public:
    static bool ShouldShowDialog() { return false; }
    bool OpenDialog() override;

    static NotificationsOptInDialog& Build(SceneObject& canvas);
};

}
