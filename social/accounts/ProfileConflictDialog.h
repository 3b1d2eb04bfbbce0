#pragma once

#include "kit/dialogs/Dialog.h"
#include "player/AccountComparison.h"

namespace ORVO {

class Button;
class Image;
class Label;
class TextField;

// A login of the player's opens another guest house than this device does. Both are shown, and the player
// chooses; then a word has to be typed, since the other house is hard to come by again.
//
// To close this is to decide nothing: the login is dropped, and both houses are as they were.
class ProfileConflictDialog : public Dialog {
public:
    using Done = std::function<void()>;
    // What can be done with it.
    struct Login {
        const char* Name; // in the events
        void (*KeepThis)(Done);
        void (*MoveToOther)(Done);
        void (*Drop)(Done);
    };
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

    void OnSelectProfileClick(bool thisAccount);
    void OnConfirmClick();
    bool CloseDialog() override;
    void GoBack() override;

    static ProfileConflictDialog& Build(SceneObject& canvas);

protected:
    void OnUpdate() override;

private:
    // `callback` runs once, whatever the player decides.
    void OpenComparison(const AccountComparison& newComparison, const Login& by, Done callback);
    void ShowConfirmation(bool shown);
    void OnDecided();
    void Forget();
    void Track(const char* what) const;

    AccountComparison comparison;
    const Login* login = nullptr;
    Done done;
    bool keepsThis = false;
    bool waiting = false; // for the backend, after the decision
};

}
