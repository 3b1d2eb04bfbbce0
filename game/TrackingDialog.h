#pragma once

#include "kit/dialogs/Dialog.h"

namespace ORVO {

// Some devices ask the player whether the game may recognise them elsewhere. Before that it says in its own
// words what for. It closes in two steps: first only the panel goes, and the device can ask above what is
// left.
class TrackingDialog : public Dialog {
public:
    static TrackingDialog& Build(SceneObject& canvas);

    std::function<void()> Hidden; // now the device may ask; `CloseDialog` ends it
    void HideDialog();
    void OnDialogClosed() override;

private:
    bool dialogHidden = false;
};

}
