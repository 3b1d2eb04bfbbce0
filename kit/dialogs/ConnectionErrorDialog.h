#pragma once

#include "kit/dialogs/Dialog.h"

#include <string>

namespace ORVO {

class Image;
class Localiser;

// What the player sees when the backend can't be reached or refuses. However it is closed, the game then
// starts over from the start screen with what the backend knows. Who builds a level goes on with that first.
class ConnectionErrorDialog : public Dialog {
public:
    Ref<Localiser> TitleLocalizer, ContentLocalizer;
    Ref<Image> SupportExclamation; // unread messages of the support desk

    using Dialog::OpenDialog;
    bool OpenDialog(const std::string& message); // keeps the message also when it is open already
    void ContactSupport();
    void OnDialogOpened() override;
    void OnDialogClosed() override;

    static ConnectionErrorDialog& Build(SceneObject& canvas);

protected:
    void OnCreate() override;
};

}
