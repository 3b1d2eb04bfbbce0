#pragma once

#include "kit/dialogs/Dialog.h"

#include <string>

namespace ORVO {

class Localiser;

// Tells of a failure after which the game just goes on.
class GenericErrorDialog : public Dialog {
public:
    static Ref<GenericErrorDialog> Instance;
    Ref<Localiser> MessageLocalizer, ButtonLocalizer;

    void OpenWithMessage(const std::string& messageTerm, const std::string& buttonTerm);

protected:
    void OnCreate() override;
};

}
