#pragma once

#include "kit/dialogs/NavigationManager.h"
#include "platform/SceneObject.h"

#include <functional>
#include <string>

namespace ORVO {

class Animator;
class Localiser;
class Overlay;

// A note with a few words and a button. Nothing has gone wrong, nothing else closes: whoever has read it goes
// on.
class MessageDialog : public Component, public INavigationHandler {
public:
    static MessageDialog& Build(SceneObject& canvas);
    static Ref<MessageDialog> Instance;

    static void Tell(const std::string& term);
    // Shows a page outside the game. Where this version of the game has none yet, it says so.
    static void OpenPage(const std::string& address);

    std::function<void()> OnClose;

    void OpenDialog();
    void CloseDialog();
    void GoBack() override { CloseDialog(); }

protected:
    void OnCreate() override;
    void ListClipEvents(ClipEvents& events) override;

private:
    void OnDialogClosed();

    bool opened = false; // not while it still leaves
    Ref<ORVO::Animator> animator;
    Ref<ORVO::Overlay> overlay;
    Ref<Localiser> message;
};

}
