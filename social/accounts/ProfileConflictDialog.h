#pragma once

#include "kit/dialogs/Dialog.h"
#include "player/AccountComparison.h"

namespace ORVO {

class Button;
class Image;
class Label;
class TextField;

// The player's social login opens another guest house than this device does. Both are shown, and the player
// chooses; then a word has to be typed, since the other house is hard to come by again.
//
// To close this is to decide nothing: the login is dropped, and both houses are as they were.
class ProfileConflictDialog : public Dialog {
public:
    struct Profile {
        Ref<Label> TimeText, LevelText, CoinsText, DiamondsText, StarsText;
        void Show(const AccountComparison::Details& details);
    };
    Profile ThisProfile, OtherProfile;
    Ref<SceneObject> Choice, Confirmation; // one of them is shown
    Ref<SceneObject> DefaultContent;       // of the confirmation, until the player has confirmed
    Ref<Label> ConfirmText;
    Ref<TextField> InputField;
    Ref<Button> SubmitButton;
    Ref<Image> LoadingIndicator;

    // `callback` runs once, whatever the player decides.
    void OpenComparison(const AccountComparison& newComparison, std::function<void()> callback);
    void OnSelectProfileClick(bool thisAccount);
    void OnConfirmClick();
    bool CloseDialog() override;
    void GoBack() override;

    static ProfileConflictDialog& Build(SceneObject& canvas);

protected:
    void OnUpdate() override;

private:
    void ShowConfirmation(bool shown);
    void OnDecided();
    void Forget();
    void Track(const char* what) const;

    AccountComparison comparison;
    std::function<void()> done;
    bool keepsThis = false;
    bool waiting = false; // for the backend, after the decision
};

}
