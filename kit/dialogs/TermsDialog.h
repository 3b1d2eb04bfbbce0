#pragma once

#include "kit/dialogs/Dialog.h"

namespace ORVO {

// What the player agrees to before the first start, to be read again in the settings.
class TermsDialog : public Dialog {
public:
    static TermsDialog& Build(SceneObject& canvas);
};

}
