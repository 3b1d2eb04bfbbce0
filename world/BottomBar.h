#pragma once

#include "platform/SceneObject.h"
#include "platform/Tween.h"

#include <functional>

namespace ORVO {

class Button;
class Image;
class Label;

// The three buttons that lead on from the world: to the next level, to the story book and to the guest book.
class BottomBar : public Component {
public:
    Ref<Button> PlayButton;
    Ref<Label> PlayButtonLevelText;
    Ref<Button> StoryBookButton;
    Ref<Image> StoryBookButtonExclamation;
    Ref<Button> GuestBookButton;
    Ref<Image> GuestBookButtonBell, GuestbookExclamation, GuestbookLock;
    std::function<bool()> GuestBookHasAction; // something waits there; set by whoever brings the guest book

    void Hide(bool animated); // by the display, as long as somebody hides the bars
    void Show();
    bool IsHidden() const; // or about to slide away
    void SetButtonsInteractable(bool interactable);
    bool Covers(Vec3 place) const; // somebody who stands there

    void UpdateButtons();
    void UpdatePlayButtonLevel();
    bool UnlockGuestBook(); // the first time: its lock drops off, and a lesson leads in

    // With a mark that pops in at its turn in the sequence.
    void UpdateExclamationMarks(Sequence& sequence);
    void UpdateStoryExclamation(Sequence& sequence);
    void UpdateGuestbookExclamation(Sequence& sequence);
    void SetStoryBookButtonExclamationActive(bool active);

protected:
    void OnCreate() override;

private:
    void OpenGuestBookButton();
    Sequence sliding;
    Tween notifying;
    Sequence unlocking;
};

}
