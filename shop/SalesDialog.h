#pragma once

#include "kit/dialogs/Dialog.h"
#include "shop/DialogsBelow.h"

namespace ORVO {

class CanvasGroup;

// One in which something is bought. It opens above whatever has led to it, and closing it leads back there.
// The player's coins stay in view, also where they usually aren't.
class SalesDialog : public Dialog {
public:
    bool OpenDialog() override;
    bool CloseDialog() override;

protected:
    void OnCreate() override;

private:
    BusyCounter::Guard display, currencies;
    DialogsBelow below;
};

}
