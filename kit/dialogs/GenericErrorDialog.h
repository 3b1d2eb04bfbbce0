#pragma once

#include "kit/dialogs/Dialog.h"

#include <string>

namespace ORVO {

class Localiser;

// Tells of a failure after which the game just goes on.
class GenericErrorDialog : public Dialog {
public:
    Ref<Localiser> MessageLocalizer, ButtonLocalizer;

    static void Tell(const std::string& messageTerm); // with a button that says OK
    void OpenWithMessage(const std::string& messageTerm, const std::string& buttonTerm);

    static GenericErrorDialog& Build(SceneObject& canvas);

protected:
    void OnCreate() override;
};

}
