/*
 * Points the player at the buttons of the bottom bar and explains waiting tasks. The Show methods
 * check what has been seen or set a delay, then go through PointAtButton, which lights the button
 * and notes the lesson as seen once it is finished. Input is blocked during the short delays by
 * guards that the callbacks own. The wait for the first guest room is a longer block, from
 * AwaitGuestBook until OnGuestBookChanged.
 */
#include "world/VisitLessons.h"

#include "kit/Floor.h"
#include "kit/InputLocks.h"
#include "kit/dialogs/Dialogs.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Controls.h"
#include "platform/Input.h"
#include "platform/Interface.h"
#include "platform/Tween.h"
#include "session/BackendSession.h"
#include "session/LessonTags.h"
#include "session/Player.h"
#include "story/StoryBook.h"
#include "world/BottomBar.h"
#include "world/TimedTask.h"
#include "world/WorldUI.h"
#include "world/objects/DecorationLesson.h"

namespace ORVO {

Ref<VisitLessons> VisitLessons::Instance;

void VisitLessons::OnCreate() {
    Instance = this;
    Player::GuestBookChanged.Add(*this, &VisitLessons::OnGuestBookChanged);
}

void VisitLessons::OnUpdate() { AwaitsGuestBook->SetActive(guestBookWait.Held()); }

static BottomBar& Buttons() { return *WorldUI::Instance->BottomBar; }

void VisitLessons::LeadToStoryBook(const StoryChapter& chapter) {
    if (chapter.BookTerm.empty())
        return;
    // Comes before the check for a seen lesson, so the choice is awaited even when the hint at the
    // book is left out.
    DecorationLesson::Instance->AwaitChoice();
    ShowStoryBookTutorial(chapter.BookTerm);
}

// The first time the game was ended before the player had read it.
bool VisitLessons::ExplainWait() {
    if (StoryChapter* chapter = StoryBook::Instance().GetActiveChapter())
        for (StoryTask* task : chapter->GetActiveTasks())
            if (task->State() == StoryTaskState::Waiting && task->GetWaitTimeLeft() > 0 &&
                !Player::Instance.HasSeenTutorial(LessonTags::Wait + task->Name)) {
                Dialogs::Find<TimedTaskDialog>()->OpenDialogForTask(*task);
                return true;
            }
    return false;
}

// When the floor is taken it gives up without a mark, and the lesson still counts as unseen.
void VisitLessons::PointAtButton(Button& button, const std::string& term, Vec2 textPosition) {
    GameTutorials& tutorials = *GameTutorials::Instance;
    if (!IsFloorFree()) // who speaks there hides the button, and the lesson would hide them
        return;
    tutorials.ShowTextTutorial(term, textPosition);
    // All of a wide button is in the light.
    Vec2 size = button.Object().Rect()->Size() * 1.25f;
    // A button of 120 by 300 grows to 150 by 375, and the hole becomes 200 by 375: neither side
    // falls below 200.
    Vec3 hole = {std::max(size.X, 200.0f), std::max(size.Y, 200.0f), 1};
    tutorials.AddCircleToOverlay(button.Object().Position(), hole, {hole.X * 2.25f, hole.Y * 2.25f, 1});
    tutorials.ShowButtonTutorial(button.Object(), false);
    tutorials.ShowHintArrow(button.Object());
    // The tag is worked out now and kept by value, because the callback runs long after the
    // reference to the term may have ended.
    tutorials.OnTutorialFinished = [tag = GameTutorials::TagOf(term)] {
        Player::Instance.AddSeenTutorial(tag);
    };
}

static constexpr const char* PlayTerm = "TUTORIALS/TUTORIAL_STORYBOOK_3";

// A single try at the current level is proof enough, even if the lesson was never shown.
bool VisitLessons::KnowsHowToPlayOn() {
    return Player::Instance.CurrentLevelTries > 0 ||
           Player::Instance.HasSeenTutorial(GameTutorials::TagOf(PlayTerm));
}

// First there is time to look round, and to touch what is new.
void VisitLessons::ShowPlayButtonTutorial(float after) {
    After(*this, after, [this] {
        // A taken floor or a finger on the screen puts it off by 3 seconds, again and again until
        // both are free.
        if (!IsFloorFree() || !Input::Touches().empty())
            return ShowPlayButtonTutorial(3);
        PointAtButton(*Buttons().PlayButton, PlayTerm, {0, -500});
        GameTutorials::Instance->ShowImage("icon/diamond");
    });
}

bool VisitLessons::ShowStoryBookTutorial(const std::string& term) {
    if (Player::Instance.HasSeenTutorial(GameTutorials::TagOf(term)))
        return false;
    After(*this, 0.5, [this, term, input = BlockInput("hint at the story book")]() mutable {
        input.Release();
        PointAtButton(*Buttons().StoryBookButton, term, {0, -500});
    });
    // True as soon as the lesson is planned; it shows half a second later, and only if the floor
    // is free then.
    return true;
}

void VisitLessons::ShowGuestbookTutorial(const std::string& term) {
    auto point = [this, term, input = BlockInput("hint at the guest book")]() mutable {
        input.Release();
        PointAtButton(*Buttons().GuestBookButton, term, {0, -450});
    };
    if (BackendSession::GetFeatureToggle("UseOldGuestbook")) {
        After(*this, 0.5, point);
        return;
    }
    Sequence guests(*this); // the new guest shows up first
    guests.Pause(0.5).Call([this] {
        if (ShowNewGuest)
            ShowNewGuest();
    });
    // The pauses add up: the button is pointed at 2.8 seconds after the call, 2.3 after the guest
    // was called for.
    guests.Pause(2.3).Call(point);
}

void VisitLessons::AwaitGuestBook() { guestBookWait = BlockInput("first guest room"); }

void VisitLessons::OnGuestBookChanged(int roomsBefore) {
    // Lets through only the step from no room to the first: 0 to 1 goes on, 1 to 2 returns here.
    if (roomsBefore > 0 || Player::Instance.GuestBook.UnlockedLevel <= 0)
        return;
    Buttons().UnlockGuestBook();
    guestBookWait.Release();
}

}
