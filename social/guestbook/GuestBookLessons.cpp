/*
 * Teaches the guest book step by step, with seen tags as the memory between visits. `OnOpened`
 * brings those tags into line, `OnRoomsShown` picks the next pointer from them and from what the
 * rooms show, and `OnCheckedIn` and `OnCheckedOut` set them as the player acts. Explanations come
 * after a delay, during which `explaining` keeps another from starting. `Rooms` and
 * `BringIntoView` must be set before rooms are shown, and `FriendRoom` before its own explanation.
 */
#include "social/guestbook/GuestBookLessons.h"

#include "kit/InputLocks.h"
#include "kit/tutorials/GameTutorials.h"
#include "platform/Controls.h"
#include "session/BackendQueue.h"
#include "session/LessonTags.h"
#include "session/Player.h"
#include "social/guestbook/FriendRoom.h"
#include "social/guestbook/GuestBookRoom.h"

namespace ORVO {

using namespace LessonTags;
using State = GuestBookRoom::State;

// From the top: beside the first room, or above them all.
static constexpr Vec2 BesideRoom = {250, -492}, AboveRooms = {0, -212};

static bool Seen(const char* tag) { return Player::Instance.HasSeenTutorial(tag); }
static void See(const char* tag) { Player::Instance.AddSeenTutorial(tag); }

// The two guest books teach different things: who has begun in one isn't held up in the other.
void GuestBookLessons::OnOpened() {
    if (!Seen(GuestCheckIn))
        return;
    // The branches exclude one another, so one opening makes at most one kind of correction. A
    // player with the third check-in but without the won levels gets just that tag, which skips
    // `ExplainRooms`.
    if (Seen(GuestThirdCheckIn) && !Seen(GuestWinLevels))
        See(GuestWinLevels);
    else if (Seen(GuestSecondCheckIn) && Seen(GuestWinLevels))
        See(GuestThirdCheckIn);
    else if (GuestBookRoom::IsOldGuestBook() && !(Seen(GuestSecondCheckIn) && Seen(GuestCheckOut)))
        for (const char* tag : {GuestSecondCheckIn, GuestThirdCheckIn, GuestCheckOut})
            See(tag);
}

void GuestBookLessons::OnRoomsShown() {
    // Stands before the `explaining` check, so the stay ends once its room shows something else,
    // even if another explanation is pending.
    if (watched && watched->Shown() != State::Occupied)
        EndStay();
    if (explaining)
        return;
    GuestBookRoom& first = *Rooms.front();
    // The lock taken at the check-out lasts while the first room shows `Waiting`; whichever state
    // follows gives the input back.
    if (leaving.Held() && first.Shown() != State::Waiting)
        leaving.Release();
    // The branches stand in the order of the lessons. If the room for the current one isn't ready,
    // nothing is shown and a later call tries again.
    if (!Seen(GuestCheckIn)) {
        if (first.Shown() == State::CheckIn)
            PointAt(first, *first.CheckInButton, "TUTORIALS/TUTORIAL_GUESTBOOK_2", 0.5f);
    } else if (!Seen(GuestCheckOut)) {
        for (const auto& room : Rooms)
            if (room->Shown() == State::CheckOut)
                return PointAt(*room, *room->CheckOutButton, "TUTORIALS/TUTORIAL_GUESTBOOK_4", 0.6f);
    } else if (GuestBookRoom::IsOldGuestBook()) {
        PointAtNextGuest();
    } else if (!Seen(GuestWinLevels)) {
        if (first.Shown() == State::Empty)
            ExplainRooms();
    } else if (!Seen(GuestSecondCheckIn) && first.Shown() == State::CheckIn) {
        PointAt(first, *first.CheckInButton, "TUTORIALS/TUTORIAL_GUESTBOOK_2", 0.5f);
    }
}

void GuestBookLessons::PointAtNextGuest() {
    if (Seen(GuestThirdCheckIn))
        return;
    for (const auto& room : Rooms)
        if (room->Shown() == State::CheckIn) {
            See(GuestWinLevels);
            return PointAt(*room, *room->CheckInButton,
                           Seen(GuestSecondCheckIn) ? "TUTORIALS/TUTORIAL_GUESTBOOK_6"
                                                    : "TUTORIALS/TUTORIAL_GUESTBOOK_5",
                           1);
        }
}

void GuestBookLessons::PointAt(GuestBookRoom& room, Button& button, const char* term, float delay) {
    if (GameTutorials::Instance->TutorialButton() == &button.Object())
        return;
    explaining = true;
    BringIntoView(room);
    Vec2 place = room.Index == 0 ? BesideRoom : AboveRooms;
    // The delay must outlast the 0.4 s of `BringIntoView`, because the circle and the arrow take
    // the button's position when the callback runs; 0.5 is the shortest one passed. The lock is
    // held by the callback and goes with it.
    After(*this, delay, [this, term, place, button = Ref(button.Object()), input = BlockInput("guest book")] {
        explaining = false;
        // The room may have changed meanwhile. The tags for checking in and out are set by those
        // actions, not here, so a later call can point again.
        if (!button->IsActiveInScene())
            return;
        GameTutorials& tutorials = *GameTutorials::Instance;
        tutorials.ShowTextTutorial(term, place);
        tutorials.AddCircleToOverlay(button->Position(), {330, 190, 1}, {600, 400, 1});
        tutorials.ShowButtonTutorial(*button, false);
        tutorials.ShowHintArrow(button->ToWorld().Point({0, -50}), 180);
    });
}

// --- The first stay ---

bool GuestBookLessons::OnCheckedIn(GuestBookRoom& room) {
    if (Seen(GuestCheckIn) && GuestBookRoom::IsOldGuestBook()) {
        if (Seen(GuestThirdCheckIn))
            return false;
        BackendQueue::WaitingForConnection = true;
        bool isThird = Seen(GuestSecondCheckIn);
        See(isThird ? GuestThirdCheckIn : GuestSecondCheckIn);
        if (isThird)
            ExplainFriendRoom();
        else
            leaving = BlockInput("next guest"); // comes with the backend's answer
        return true;
    }
    if (Seen(GuestCheckIn)) {
        // In the new book, one more check-in closes both tags, but not before the rooms have been
        // explained. Until then the pointer to the second check-in is still to come.
        for (const char* tag : {GuestSecondCheckIn, GuestThirdCheckIn})
            if (Seen(GuestWinLevels))
                See(tag);
        return false;
    }
    BackendQueue::WaitingForConnection = true;
    See(GuestCheckIn);
    // From here to `EndStay` the input is blocked. The callback checks `watched` because the stay
    // may end within the 0.6 s before the dialog.
    watched = room;
    stay = BlockInput("first stay");
    After(*this, 0.6, [this] {
        if (watched)
            WatchStay(*watched);
    });
    return true;
}

void GuestBookLessons::WatchStay(GuestBookRoom& room) {
    GameTutorials& tutorials = *GameTutorials::Instance;
    tutorials.ShowTutorialOverlay();
    tutorials.ShowTextDialog("TUTORIALS/TUTORIAL_GUESTBOOK_3", BesideRoom);
    tutorials.AddCircleToOverlay(room.Object().Position(), {430, 690, 1}, {700, 1000, 1});
    // The first guest leaves soon. Should it be one who stays for hours, nobody has to wait.
    constexpr double longest = 15;
    // Counted from the dialog, so about 15.6 s after the check-in. If the stay has ended sooner,
    // `watched` is null and nothing happens.
    After(*this, longest, [this] {
        if (watched)
            EndStay();
    });
}

void GuestBookLessons::EndStay() {
    watched = nullptr;
    stay.Release();
    if (GameTutorials::Instance) // the game may be ending
        GameTutorials::Instance->HideOverlayAndDialog();
}

bool GuestBookLessons::OnCheckedOut() {
    if (Seen(GuestCheckOut))
        return false;
    BackendQueue::WaitingForConnection = true;
    See(GuestCheckOut);
    leaving = BlockInput("first guest leaves"); // until the backend has answered
    return true;
}

// --- What comes then ---

void GuestBookLessons::ExplainRooms() {
    if (GameTutorials::Instance->IsShowingTutorial())
        return;
    explaining = true;
    BringIntoView(*Rooms.front());
    After(*this, 1.2, [this, input = BlockInput("guest rooms")] { // the second one opens
        explaining = false;
        if (!Object().IsActiveInScene())
            return;
        GameTutorials& tutorials = *GameTutorials::Instance;
        tutorials.ClearCircleMasks();
        tutorials.ShowTextTutorial("TUTORIALS/TUTORIAL_GUESTBOOK_8", AboveRooms);
        for (int i : {0, 1})
            tutorials.AddCircleToOverlay(Rooms[i]->Object().Position(), {430, 690, 1}, {700, 1000, 1});
        // The tag for won levels is set when the second text, about the friend's room, is
        // finished. Whoever leaves between the two is shown both again. The reference is checked
        // because this component may be gone when the text is closed.
        tutorials.OnTutorialFinished = [self = Ref(*this)] {
            if (self)
                self->ExplainFriendRoom();
        };
    });
}

void GuestBookLessons::ExplainFriendRoom() {
    explaining = true;
    After(*this, 0.6, [this, input = BlockInput("friend's room")] {
        explaining = false;
        if (!Object().IsActiveInScene())
            return;
        GameTutorials& tutorials = *GameTutorials::Instance;
        tutorials.ClearCircleMasks();
        tutorials.ShowTextTutorial("TUTORIALS/TUTORIAL_GUESTBOOK_9", AboveRooms);
        tutorials.AddCircleToOverlay(FriendRoom->Object().Position(), {430, 690, 1}, {700, 1000, 1});
        tutorials.OnTutorialFinished = [] { See(GuestWinLevels); };
    });
}

void GuestBookLessons::OnDisable() {
    // If it stayed set, `OnRoomsShown` would skip its lessons at the next opening.
    explaining = false;
    leaving.Release();
    if (watched)
        EndStay();
}

}
