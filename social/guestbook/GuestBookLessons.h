#pragma once

#include "platform/Busy.h"
#include "platform/SceneObject.h"

#include <functional>
#include <vector>

namespace ORVO {

class Button;
class FriendRoom;
class GuestBookRoom;

// Leads the player through the first stay: in, wait, out, and where the next guests come from. Each step is
// remembered, so whoever leaves in the middle goes on from there.
//
// In the old guest book (`IsOldGuestBook`) the next guests come by themselves, and two more are checked in.
class GuestBookLessons : public Component {
public:
    std::vector<Ref<GuestBookRoom>> Rooms;
    Ref<ORVO::FriendRoom> FriendRoom;
    std::function<void(const GuestBookRoom&)> BringIntoView; // within 0.4 s

    void OnOpened();
    void OnRoomsShown(); // the dialog has opened, or a room has changed
    // These say whether the backend should hear of it at once.
    bool OnCheckedIn(GuestBookRoom& room);
    bool OnCheckedOut();

protected:
    void OnDisable() override;

private:
    void PointAt(GuestBookRoom& room, Button& button, const char* term, float delay);
    void PointAtNextGuest();
    void WatchStay(GuestBookRoom& room);
    void EndStay();
    void ExplainRooms();
    void ExplainFriendRoom();

    bool explaining = false;
    Ref<GuestBookRoom> watched; // its guest is staying, and the player looks on
    BusyCounter::Guard stay, leaving;
};

}
