#pragma once

#include "kit/dialogs/Dialog.h"

namespace ORVO {

class Company;

// How the story ends: everybody before the house, and who came last in their midst.
class LastPage : public Dialog {
public:
    bool OpenDialog() override;
    void OnDialogClosed() override;

    static LastPage& Build(SceneObject& canvas);

private:
    Ref<SceneObject> picture;
    Ref<Company> company; // comes when it is needed
};

}
