#pragma once

#include "kit/dialogs/Dialog.h"

namespace ORVO {

// Asks before the back key leaves the game.
class LeaveGameDialog : public Dialog {
public:
    static Ref<LeaveGameDialog> Instance;
    void LeaveGame(); // to the background; the game keeps running

    static LeaveGameDialog& Build(SceneObject& canvas);

protected:
    void OnCreate() override;
};

}
