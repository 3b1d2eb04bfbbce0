#pragma once

#include "kit/dialogs/Dialog.h"

namespace ORVO::Match3 {

// The last word before the player gives up a level: what that would cost in the running events. With nothing
// to lose it quits at once.
class DontGiveUpNowDialog : public Dialog {
public:
    enum class FromDialog { OutOfMoves, LeavingAlready };

    static DontGiveUpNowDialog& Build(SceneObject& canvas);

    void OpenDialogFrom(FromDialog from);
    void OnQuit(); // ends the level in a moment
    bool HasQuit() const { return wasQuitClicked; }

private:
    bool wasQuitClicked = false;
};

}
