#pragma once

#include "platform/Signal.h"
#include "social/guestbook/GuestWindow.h"

namespace ORVO {

class Button;
class Label;
class Localiser;

// The room that is kept for friends.
class FriendRoom : public Component {
public:
    Signal<> InviteClicked;

    bool NeedsPlayer() const { return state == State::Arrived || state == State::CheckOut; }
    void Refresh();
    void Tick(); // once a second

    static FriendRoom& Build(SceneObject& parent);

private:
    enum class State { None, Empty, Arrived, Occupied, CheckOut };
    void ChangeState(State next);
    void OnCheckInClick();
    void OnCheckOutClick();

    State state = State::None;
    double guestLeft = -1; // in game time
    Ref<GuestWindow> window;
    Ref<Label> title, timeLeft, reward, smallReward;
    Ref<SceneObject> timer, gift;
    Ref<Button> inviteButton, checkInButton, checkOutButton;
};

}
