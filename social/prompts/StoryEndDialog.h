#pragma once

#include "kit/dialogs/Dialog.h"
#include "platform/Busy.h"
#include "player/Resource.h"

#include <string>

namespace ORVO {

class Button;
class Image;
class Localiser;
class TextField;
class Toggle;

// Asks for an e-mail address. There is no more story yet: who leaves one hears when it goes on, and gets a
// present for the first.
class StoryEndDialog : public Dialog {
public:
    Ref<Localiser> Description;
    Ref<TextField> InputField;
    Ref<Toggle> AcceptTermsToggle;
    Ref<Button> SubmitButton, UpdateButton, UnsubscribeButton;
    Ref<SceneObject> RegisteredState, UnregisteredState;
    Ref<SceneObject> EmailErrorBackground;
    Ref<Image> Gift, ActivityIndicator;

    bool OpenDialog() override;
    bool OpenUnlessAsked(); // once by itself; afterwards it is behind the story's last page
    void OnDialogOpened() override;
    void Submit();
    void Unsubscribe();

    static StoryEndDialog& Build(SceneObject& canvas);

protected:
    void OnUpdate() override;

private:
    void UpdateState();
    void SetSubmitting(bool value);
    void OnEmailAddressSubscribed(const Resources& present);
    void ShowError(const char* term);
    BusyCounter::Guard submitting; // nothing else may happen while the player waits for the answer
};

}
