#pragma once

#include "player/Friends.h"
#include "player/calls/Call.h"

namespace ORVO::Calls {

// What was done at the desk within a few seconds. Those who come in count before those who leave: a short
// stay may begin and end here. The answer brings the rooms as they are then.
struct CheckGuests {
    static constexpr const char* Name = "GuestBook-GuestBookCheckOutCheckInGrouped";
    std::optional<std::vector<int>> CheckOuts, CheckIns; // rooms
    std::optional<std::vector<std::int64_t>> StartTimes; // of the check-ins

    using Answer = Json;
    template<class Archive> void Fields(Archive& a) {
        a("checkout_room_ids", CheckOuts)("checkin_room_ids", CheckIns)("checkin_start_times", StartTimes);
    }
};

// --- The room for friends. Invitations go out ten at a time ---

struct GetGuestBookFriends : WithoutFields {
    static constexpr const char* Name = "GuestBook-GuestBookFriendsGetFriends";

    struct Answer {
        struct Friend : FriendInfo {
            bool FriendReservationInvitable = false; // to come here
            bool FriendReservationInvited = false;   // has invited the player

            template<class Archive> void Fields(Archive& a) {
                FriendInfo::Fields(a);
                a("FriendReservationInvitable", FriendReservationInvitable);
                a("FriendReservationInvited", FriendReservationInvited);
            }
        };
        std::optional<std::vector<Friend>> Friends;

        template<class Archive> void Fields(Archive& a) { a("Friends", Friends); }
    };
};

struct InviteFriends {
    static constexpr const char* Name = "GuestBook-FriendsInvite";
    std::vector<std::string> Friends;

    template<class Archive> void Fields(Archive& a) { a("playfab_friend_ids", Friends); }
};
struct AcceptInvitations : InviteFriends {
    static constexpr const char* Name = "GuestBook-FriendsAcceptInvitation";
};

struct CheckInFriend {
    static constexpr const char* Name = "GuestBook-FriendsCheckIn";
    using Answer = Json;
    std::string Friend;

    template<class Archive> void Fields(Archive& a) { a("playfab_friend_id", Friend); }
};
struct CheckOutFriend : CheckInFriend {
    static constexpr const char* Name = "GuestBook-FriendsCheckOut";
};

}
