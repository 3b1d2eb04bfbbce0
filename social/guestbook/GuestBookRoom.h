#pragma once

#include "platform/Signal.h"
#include "social/guestbook/GuestWindow.h"

namespace ORVO {

class Button;
class Label;
struct GuestBookData;

const GuestBookData& Book(); // the player's: all rooms show what it says

// One of the house's rooms: its window, and below that what can be done with it.
class GuestBookRoom : public Component {
public:
    enum class State { None, Locked, CheckIn, Occupied, CheckOut, Waiting, Empty };

    int Index = 0; // in the guest book
    Ref<GuestWindow> Window;
    Ref<Button> CheckInButton, CheckOutButton, PlayButton, LockButton;
    Ref<SceneObject> Timer, Lock, UnlockTip;

    // The player has checked the guest in or out.
    Signal<GuestBookRoom&> CheckedIn, CheckedOut;
    Signal<> Unlocked; // the padlock has fallen
    Signal<GuestBookRoom&> LockPressed;

    State Shown() const { return state; }
    bool NeedsPlayer() const { return state == State::CheckIn || state == State::CheckOut; }
    bool IsAboutToOpen() const; // the padlock falls at the next `Refresh`
    void Refresh();             // as the guest book has it
    void ShowLocked();
    void Tick(); // once a second

    static constexpr Vec2 Size = {346, 596};
    static bool IsOldGuestBook(); // guests come by themselves, not with won levels
    static GuestBookRoom& Build(SceneObject& parent, int index);

private:
    void ChangeState(State next);
    void Unlock();
    void OnCheckInClick();
    void OnCheckOutClick();
    void OnPlayClick();
    void OnLockClick();

    State state = State::None;
    double guestLeft = -1;  // in game time
    bool unlocking = false; // until then the room looks as before
    Ref<Label> timeLeft, reward, smallReward;
    Ref<SceneObject> beatLevel;
};

}
