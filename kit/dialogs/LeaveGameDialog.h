#pragma once

#include "kit/dialogs/Dialog.h"

namespace ORVO {

// Asks before the back key leaves the game. Scenes in which there is one are left like this.
class LeaveGameDialog : public Dialog {
public:
    void LeaveGame(); // to the background; the game keeps running

    static LeaveGameDialog& Build(SceneObject& canvas);

protected:
    void OnCreate() override;
};

}
