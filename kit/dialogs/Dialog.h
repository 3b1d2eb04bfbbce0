#pragma once

#include "kit/dialogs/NavigationManager.h"
#include "kit/dialogs/Overlay.h"
#include "platform/Busy.h"
#include "platform/SceneObject.h"

#include <functional>

namespace ORVO {

class Animator;
class CanvasGroup;
struct AudioAsset;

// A panel that opens over everything else and has to be closed: nearly every one in the game. It stays
// in the scene, closed from the beginning, is switched on to open, and off again after its closing
// animation, during which its buttons no longer count.
//
// `OpenDialog` and `CloseDialog` say whether they did anything: an override does its own part only then,
//
//     bool LivesDialog::OpenDialog() {
//         if (!Dialog::OpenDialog())
//             return false;
//         …
class Dialog : public Component, public INavigationHandler {
public:
    Ref<ORVO::Overlay> Overlay;
    bool CloseOtherDialogs = true;
    bool CloseWorldUI = false; // what stands around the scene makes room
    AudioAsset* OpenSound = nullptr;
    AudioAsset* CloseSound = nullptr;
    std::function<void()> OnDialogClosedAction; // stays set after it ran
    bool ClosedByBackKey = true;

    bool Interactable = false; // from open to close
    bool Opened = false;
    // A hasty tap may have been meant for what was there before. What costs something asks first.
    bool HasSettled(double after = 1) const;

    virtual bool OpenDialog();
    virtual void OnDialogOpened() {} // the opening animation has ended
    virtual bool CloseDialog();
    virtual void OnDialogClosed();
    void GoBack() override;

protected:
    void OnCreate() override;
    void ListClipEvents(ClipEvents& events) override;

    Ref<ORVO::Animator> Animator;

private:
    Ref<CanvasGroup> controls;
    double openedAt = 0; // in game time
};

}
