#pragma once

#include "kit/dialogs/Dialog.h"

#include <functional>
#include <string>

namespace ORVO {

class Button;
class TextField;

// Asks for the player's name. A story scene that needs one leaves no way out but a good name.
class NameInputDialog : public Dialog {
public:
    Ref<TextField> InputField;
    Ref<Button> SubmitButton;
    Ref<SceneObject> CloseButton;

    // `needed` is the story's task that waits for the name; it runs when the dialog has closed.
    bool OpenDialog() override { return OpenDialog(nullptr); }
    bool OpenDialog(std::function<void()> needed);
    bool CloseDialog() override; // not before there is a name, if one is needed
    void OnDialogClosed() override;
    void OnSubmitClick();
    static bool IsGoodName(const std::string& name);
    static void Shorten(TextField& field); // to the most that a name may have

    static NameInputDialog& Build(SceneObject& canvas);

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    void OnEntered();
    void OnInputValueChanged();
    std::function<void()> finishTask;
};

}
