/*
 * Shows one room of the guest book and lets the player act on it. `StateOf` derives the state from
 * the book, and `ChangeState` is the one place that turns a state into window, texts and buttons.
 * `Refresh` goes from the book to the display, with the falling padlock in between when a locked
 * room opens. Clicks go through `Deeds` first, then change the display and raise a signal, while
 * `Tick` counts a stay down and ends it.
 */
#include "social/guestbook/GuestBookRoom.h"

#include "base/Text.h"
#include "kit/StringUtils.h"
#include "kit/audio/AudioManager.h"
#include "kit/currency/CurrencyUI.h"
#include "kit/dialogs/Dialogs.h"
#include "platform/Engine.h"
#include "platform/Localisation.h"
#include "session/BackendSession.h"
#include "session/CurrentTitle.h"
#include "session/Deeds.h"
#include "session/Player.h"
#include "world/WorldUI.h"
#include "world/objects/TakenRooms.h"

namespace ORVO {

const GuestBookData& Book() { return Player::Instance.GuestBook; }

bool GuestBookRoom::IsOldGuestBook() { return BackendSession::GetFeatureToggle("UseOldGuestbook"); }

static GuestBookRoom::State StateOf(int index) {
    using enum GuestBookRoom::State;
    // Both limits matter: with `UnlockedLevel` 3 and two entries in `Rooms`, index 2 is still
    // locked, so the lookup below stays within the list. After that the first match wins, and
    // `Waiting` hides whatever else the entry says.
    if (index >= Book().UnlockedLevel || index >= int(Book().Rooms.size()))
        return Locked;
    const GuestBookRoomData& room = Book().Rooms[index];
    return room.Waiting                                                 ? Waiting
           : !room.HasGuest()                                           ? Empty
           : room.WantsIn()                                             ? CheckIn
           : room.WantsOut(BackendSession::GetServerTimeMilliseconds()) ? CheckOut
                                                                        : Occupied;
}

// Only the first free room asks for a level: the next guest comes there.
static bool IsNextFree(int index) {
    // With a guest in room 0 and none in rooms 1 and 2, room 1 is the next free one and room 2
    // isn't. In the old book an earlier free room doesn't count, so the answer is true for each.
    for (int i = 0; i < index; ++i)
        if (!Book().Rooms[i].HasGuest() && !GuestBookRoom::IsOldGuestBook())
            return false;
    return true;
}

void GuestBookRoom::ShowLocked() { ChangeState(State::Locked); }

bool GuestBookRoom::IsAboutToOpen() const {
    // The padlock falls only if the room has been shown as locked. A new room is in state `None`,
    // so its first `Refresh` shows an open room without the animation.
    return state == State::Locked && !unlocking && StateOf(Index) != State::Locked;
}

void GuestBookRoom::Refresh() {
    if (IsAboutToOpen())
        Unlock();
    else if (!unlocking)
        ChangeState(StateOf(Index));
}

// The padlock falls, and the boards with it.
void GuestBookRoom::Unlock() {
    // While this is set, `Refresh`, `Tick` and presses on the lock do nothing, so the callback
    // below has to clear it.
    unlocking = true;
    AudioManager::Play("guests/unlock");
    UiRect& rect = *Lock->Rect();
    Vec2 place = rect.AnchoredPosition();
    Sequence falling(*this);
    falling.Append(AnchorYTo(rect, place.Y - 500, 0.6).With(Ease::InBack))
        .Join(ScaleTo(*Lock, 0.5f, 0.6).With(Ease::InBack));
    falling.Call([this, place] {
        // The lock goes back to its place and size because `ShowLocked` may need it again.
        Lock->Rect()->SetAnchoredPosition(place);
        Lock->SetLocalScale(1);
        // Cleared before `ChangeState`, whose closing `Tick` would otherwise return early and
        // leave an occupied room without its time. The state is read anew, as the book may have
        // changed during the 0.6 s.
        unlocking = false;
        ChangeState(StateOf(Index));
        PunchScale(Window->Object(), {0.08f, 0.08f, 0}, 0.4, 4);
        Unlocked.Raise();
    });
}

void GuestBookRoom::ChangeState(State next) {
    State before = std::exchange(state, next);
    // Apart from `Locked`, a state may be passed only if the book has an entry at `Index`.
    const GuestBookRoomData* room = next == State::Locked ? nullptr : &Book().Rooms[Index];
    bool nextFree = next == State::Empty && IsNextFree(Index);
    using View = GuestWindow::View;
    Window->Show(next == State::Locked                                ? View::Boarded
                 : next == State::CheckIn                             ? View::Arrived
                 : next == State::Occupied || next == State::CheckOut ? View::Staying
                 : next == State::Empty && !nextFree                  ? View::Curtains
                                                                      : View::Empty,
                 room ? TakenRooms::PictureOf(room->GuestID) : nullptr);
    Lock->SetActive(next == State::Locked);
    LockButton->Object().SetActive(next == State::Locked);
    Timer->SetActive(next == State::Occupied);
    smallReward->Object().Parent()->SetActive(next == State::Occupied);
    // `NeedsPlayer` reads `state`, which already holds the new value here.
    reward->Object().Parent()->SetActive(NeedsPlayer());
    beatLevel->SetActive(nextFree);
    const bool hasLevel = CurrentTitle().HasLevel(Player::Instance.CurrentLevel);
    beatLevel->Get<Localiser>()->SetTerm(hasLevel ? "DIALOGS/GUESTBOOK/BEAT_LEVEL"
                                                  : "DIALOGS/GUESTBOOK/NO_LEVEL"); // one comes each day
    CheckInButton->Object().SetActive(next == State::CheckIn);
    // The button can be seen during the whole stay but pressed only at its end. The one for
    // playing works alike: free rooms show it, and locked ones in the new book, but it can be
    // pressed only in the next free room.
    CheckOutButton->Object().SetActive(next == State::Occupied || next == State::CheckOut);
    CheckOutButton->Interactable = next == State::CheckOut;
    PlayButton->Object().SetActive(hasLevel &&
                                   (next == State::Empty || (next == State::Locked && !IsOldGuestBook())));
    PlayButton->Interactable = nextFree;
    if (room) {
        std::string pays = Format("+{0}", room->Rewards.empty() ? 0 : room->Rewards.front().Amount);
        reward->SetText(pays);
        smallReward->SetText(pays);
    }
    // A guest who is there when the room is first shown, with `before` still `None`, makes no
    // sound.
    if (next == State::CheckIn && before != State::None && before != next)
        AudioManager::Play("guests/arrive");
    // Fills in the time at once instead of a second later. If the stay is already over, `Tick`
    // calls back into `ChangeState` with `CheckOut`; the nested `Tick` then returns, since the
    // room is no longer `Occupied`.
    Tick();
}

void GuestBookRoom::Tick() {
    // While another house is fetched, there may be no such room.
    if (state != State::Occupied || unlocking || StateOf(Index) == State::Locked)
        return;
    std::int64_t left = Book().Rooms[Index].TimeLeft(BackendSession::GetServerTimeMilliseconds());
    if (left > 0) {
        timeLeft->SetText(StringUtils::MilisecondsToTimeString(left, 2));
        return;
    }
    ChangeState(State::CheckOut);
    AudioManager::Play("guests/ready");
}

// --- Buttons ---

void GuestBookRoom::OnCheckInClick() {
    if (!Deeds::CheckInGuest(Index))
        return;
    // The state changes before the signal, so listeners already get `Occupied` from `Shown`.
    ChangeState(State::Occupied);
    AudioManager::Play("guests/check-in");
    CheckedIn.Raise(*this);
}

void GuestBookRoom::OnCheckOutClick() {
    std::optional<Resources> rewards = Deeds::CheckOutGuest(Index);
    if (!rewards)
        return;
    if (CurrencyUI::Instance)
        for (const Resource& paid : *rewards)
            CurrencyUI::Instance->CreateFloatersToCurrency(paid, 10, Window->GuestPosition(), 0.5, 20);
    // The room stays in this state until a `Refresh` finds something else in the book.
    ChangeState(State::Waiting);
    guestLeft = Time::Game();
    AudioManager::Play("guests/check-out");
    CheckedOut.Raise(*this);
}

void GuestBookRoom::OnPlayClick() {
    // The buttons share one place. If the guest left at 40.0, taps before 41.0 are ignored. The
    // initial -1 gives a limit of 0, so without a check-out there is no wait.
    if (Time::Game() < guestLeft + 1)
        return; // a hasty second tap was meant for the guest
    Dialogs::CloseAll();
    // The delay hangs on `WorldUI` and captures nothing of this room, whose dialog has just been
    // closed.
    After(*WorldUI::Instance, 0.6, [] { WorldUI::Instance->OnPlayClick(); }); // the bar is back
}

void GuestBookRoom::OnLockClick() {
    // One tip at a time: it is up for about 3.6 s (0.3 + 3 + 0.3), and presses during that time
    // raise no signal either.
    if (unlocking || UnlockTip->IsActive())
        return;
    LockPressed.Raise(*this);
    UnlockTip->SetActive(true);
    UnlockTip->SetLocalScale(0);
    PunchRotation(*Lock, {0, 0, 14}, 0.5, 8);
    Sequence tip(*this);
    tip.Append(ScaleTo(*UnlockTip, 1, 0.3).With(Ease::OutBack)).Pause(3).Append(ScaleTo(*UnlockTip, 0, 0.3));
    tip.Call([this] { UnlockTip->SetActive(false); });
}

// Builds the parts without choosing a state; `Refresh` or `ShowLocked` has to follow.
GuestBookRoom& GuestBookRoom::Build(SceneObject& parent, int index) {
    SceneObject& object = UI::Area(parent, "Room", {0, 0}, Size);
    auto& room = object.Add<GuestBookRoom>();
    room.Index = index;
    room.Window = GuestWindow::Build(object, UI::Top(0, 4));

    SceneObject& timer = GuestWindow::Countdown(object).Object();
    room.timeLeft = timer.Get<Label>();
    room.Timer = *timer.Parent();
    SceneObject& pays = UI::Area(object, "Reward", {6, -116}, {245, 72});
    UI::Picture(pays, "icon/coin", UI::Left(0, 0), {72, 72});
    room.reward = UI::BrightText(pays, "", UI::Right(0, 0), {166, 72}, 52);
    room.reward->Align.X = 0;
    room.smallReward = GuestWindow::Promise(object, "icon/coin");
    Label& level = UI::Text(object, "DIALOGS/GUESTBOOK/BEAT_LEVEL", {0, -116}, {320, 84}, 34);
    room.beatLevel = level.Object();

    // The three buttons can share a place and size because `ChangeState` shows at most one of them
    // in a given state.
    auto at = UI::Bottom(0, 14);
    Vec2 size = {306, 116};
    room.CheckInButton = UI::GreenButton(object, "DIALOGS/GUESTBOOK/CHECK_IN", at, size);
    room.CheckInButton->Clicked.Add(room, &GuestBookRoom::OnCheckInClick);
    room.CheckOutButton = UI::OrangeButton(object, "DIALOGS/GUESTBOOK/CHECK_OUT", at, size);
    room.CheckOutButton->Clicked.Add(room, &GuestBookRoom::OnCheckOutClick);
    room.PlayButton = UI::GreenButton(object, "DIALOGS/GUESTBOOK/PLAY", at, size);
    room.PlayButton->Clicked.Add(room, &GuestBookRoom::OnPlayClick);

    room.LockButton = UI::HiddenButton(object, {0, 0}, Size);
    room.LockButton->Clicked.Add(room, &GuestBookRoom::OnLockClick);
    room.Lock = UI::Picture(object, "icon/lock", UI::Top(-2, 130), {130, 130}).Object();
    SceneObject& tip = UI::Balloon(object, {0, 40}, {336, 150});
    UI::Text(tip, "DIALOGS/GUESTBOOK/UNLOCK_TIP", {0, 0}, {296, 120}, 34);
    tip.SetActive(false);
    room.UnlockTip = tip;
    return room;
}

}
