/*
 * Slides the world's three buttons in and out, and keeps their look in step with the player's
 * progress. Levels, lessons and invitations are read from the player at each call and not
 * remembered here, so whoever changes them has to call for an update. Hiding also stops what an
 * earlier showing still had planned. The exclamation marks join a sequence that the caller hands
 * in, while the guest book's first opening runs a sequence of its own that ends in a lesson.
 */
#include "world/BottomBar.h"

#include "base/Text.h"
#include "kit/DisplayLocks.h"
#include "kit/InputLocks.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Controls.h"
#include "platform/Drawing.h"
#include "platform/Interface.h"
#include "platform/Label.h"
#include "platform/Localisation.h"
#include "session/CurrentTitle.h"
#include "session/LessonTags.h"
#include "session/Player.h"
#include "story/StoryBook.h"
#include "world/VisitLessons.h"
#include "world/WorldUI.h"

namespace ORVO {

static constexpr Color Locked = {0.5f, 0.5f, 0.5f, 1};

static bool IsGuestBookLocked() { return Player::Instance.GuestBook.UnlockedLevel <= 0; }

void BottomBar::OnCreate() { GuestbookExclamation->Object().SetActive(false); }

void BottomBar::SetButtonsInteractable(bool interactable) {
    for (Button* button : {PlayButton.Get(), StoryBookButton.Get(), GuestBookButton.Get()})
        button->Interactable = interactable;
}

// One of three points is enough: the ground, 0.8 above it or 1.5 above it, each taken to the
// screen and looked for in each button's rectangle.
bool BottomBar::Covers(Vec3 place) const {
    const Vec3 chest = {0, 0.8f, 0}, face = {0, 1.5f, 0};
    for (const Button* button : {PlayButton.Get(), StoryBookButton.Get(), GuestBookButton.Get()})
        for (Vec3 part : {place, place + chest, place + face})
            if (button->Object().Rect()->Contains(Camera::Main()->WorldToScreen(part)))
                return true;
    return false;
}

// --- Hiding and showing ---

bool BottomBar::IsHidden() const { return AreBarsHidden(); }

void BottomBar::Hide(bool animated) {
    // A showing may still be under way. Without this, its play button could grow back after the
    // bar has gone, and its notifications could still come.
    sliding.Kill();
    notifying.Kill();
    UiRect& rect = *Object().Rect();
    if (animated) {
        ScaleTo(PlayButton->Object(), 0, 0.5);
        AnchorYTo(rect, -450, 0.5);
    } else {
        PlayButton->Object().SetLocalScale(0);
        // Only the height changes. Both ways lead to the same end: the play button at scale 0 and
        // the bar at -450.
        rect.SetAnchoredPosition({rect.AnchoredPosition().X, -450});
    }
    SetButtonsInteractable(false);
}

void BottomBar::Show() {
    SetButtonsInteractable(true);
    sliding = Sequence(*this);
    // The play button waits 0.2 seconds and grows for 0.3, so it is ready just as the bar arrives
    // after 0.5.
    sliding.Pause(0.2).Append(ScaleTo(PlayButton->Object(), 1, 0.3));
    AnchorYTo(*Object().Rect(), 0, 0.5);
    notifying = After(*this, 2.5, [this] {
        // Asks again, because somebody may have begun to hide the bars in these 2.5 seconds.
        if (!IsHidden())
            WorldUI::Instance->CheckForNotifications();
    });
}

// --- The buttons ---

void BottomBar::UpdateButtons() {
    UpdatePlayButtonLevel();
    if (!IsGuestBookLocked())
        return OpenGuestBookButton();
    GuestBookButton->Get<Image>()->Tint = GuestBookButtonBell->Tint = Locked;
    GuestbookExclamation->Object().SetActive(false);
}

void BottomBar::UpdatePlayButtonLevel() {
    const int level = Player::Instance.CurrentLevel;
    // Past the title's last level the button changes to its quiet look and another text.
    const bool hasLevel = CurrentTitle().HasLevel(level);
    const char* term = hasLevel ? "WORLD/PLAY_LEVEL" : "WORLD/PLAY_LATER";
    // With nothing left to play it doesn't call.
    PlayButton->Object().FindChild("Face")->Get<Image>()->Picture =
        Sprites::Get(hasLevel ? "ui/button-green" : "ui/button-cream");
    PlayButton->Object().GetInChildren<Label>()->SetLook(hasLevel ? "white-green" : "plain");
    PlayButtonLevelText->SetLook(hasLevel ? "white-brown" : "plain");
    // The number goes in before the term, so that a text made from the term finds the new level.
    PlayButtonLevelText->Get<ParameterHolder>()->Set("LEVEL", ToText(level));
    PlayButtonLevelText->Get<Localiser>()->SetTerm(term);
}

bool BottomBar::UnlockGuestBook() {
    // True is returned only when the show begins. A second call while it runs changes nothing.
    if (IsGuestBookLocked() || unlocking.Running())
        return false;
    // Whoever knows the lesson, or is in the middle of another, gets the open button at once and
    // without the show.
    if (Player::Instance.HasSeenTutorial(LessonTags::GuestCheckIn) ||
        GameTutorials::Instance->IsShowingTutorial()) {
        OpenGuestBookButton();
        return false;
    }
    Dialogs::CloseAll();
    GuestBookButton->Get<Image>()->Tint = GuestBookButtonBell->Tint = Locked;
    UiRect& lock = *GuestbookLock->Object().Rect();
    // Both moves count from where the lock hangs: from 20 it hops up to 70 and then falls to -180.
    float height = lock.AnchoredPosition().Y;
    unlocking = Sequence(*this);
    unlocking.Pause(1)
        .Append(AnchorYTo(lock, height + 50, 0.25).With(Ease::InOutQuad))
        .Append(AnchorYTo(lock, height - 200, 0.25).With(Ease::InQuad));
    // The closure holds the input block, so nothing can be tapped from now until the sequence lets
    // go of this step, 1.5 seconds later. Another lesson may have begun by then, so that is asked
    // again.
    unlocking.Call([this, input = BlockInput("guest book opens")] {
        OpenGuestBookButton();
        if (!GameTutorials::Instance->IsShowingTutorial())
            VisitLessons::Instance->ShowGuestbookTutorial("TUTORIALS/TUTORIAL_GUESTBOOK_1");
    });
    return true;
}

void BottomBar::OpenGuestBookButton() {
    GuestBookButton->SetEnabled(true);
    GuestBookButton->Get<Image>()->Tint = GuestBookButtonBell->Tint = {};
    GuestbookLock->Object().SetActive(false);
}

// --- Marks ---

void BottomBar::UpdateExclamationMarks(Sequence& sequence) {
    UpdateStoryExclamation(sequence);
    UpdateGuestbookExclamation(sequence);
}

void BottomBar::UpdateStoryExclamation(Sequence& sequence) {
    StoryChapter* chapter = StoryBook::Instance().GetActiveChapter();
    // Without an active chapter there is nothing to tell, and the mark goes at once, without a
    // turn in the sequence.
    if (chapter && chapter->HasNotification())
        WorldUI::PopIn(sequence, StoryBookButtonExclamation->Object());
    else
        SetStoryBookButtonExclamationActive(false);
}

void BottomBar::SetStoryBookButtonExclamationActive(bool active) {
    StoryBookButtonExclamation->Object().SetActive(active);
}

void BottomBar::UpdateGuestbookExclamation(Sequence& sequence) {
    // The callback may not be set, and calling an empty one would throw, so it is tested first.
    bool waiting = !IsGuestBookLocked() && ((GuestBookHasAction && GuestBookHasAction()) ||
                                            Player::Instance.GuestbookHasPendingInvitations);
    if (waiting)
        WorldUI::PopIn(sequence, GuestbookExclamation->Object());
    else
        GuestbookExclamation->Object().SetActive(false);
}

}
