#pragma once

#include "base/Json.h"
#include "player/Resource.h"

namespace ORVO {

// The rooms of the guest house and who stays in them. Times are milliseconds of the server's clock.
struct GuestBookRoomData {
    int GuestID = 0;
    std::int64_t StartTime = 0; // of the stay; 0 until the guest is checked in
    std::int64_t Time = 0;      // how long the stay lasts; 0 without a guest
    Resources Rewards;
    bool Waiting = false; // for the next guest
    bool IsNewGuest = false;

    template<class Archive> void Fields(Archive& a) {
        a("GuestID", GuestID)("StartTime", StartTime)("Time", Time)("Rewards", Rewards);
        a("Waiting", Waiting)("IsNewGuest", IsNewGuest);
    }
};

struct GuestBookFriendsPendingInvite {
    std::string PlayfabID;
    std::int64_t InviteDate = 0;

    template<class Archive> void Fields(Archive& a) { a("PlayfabID", PlayfabID)("InviteDate", InviteDate); }
};

struct GuestBookFriendsReservation {
    std::string PlayfabID;
    std::int64_t InviteDate = 0;
    std::string Status; // "invited", "arrived", "checkedin", "checkedout"
    std::string Name;
    std::string AvatarUrl;
    std::string FacebookId;

    template<class Archive> void Fields(Archive& a) {
        a("PlayfabID", PlayfabID)("InviteDate", InviteDate)("Status", Status)("Name", Name);
        a("AvatarUrl", AvatarUrl)("FacebookId", FacebookId);
    }
};

struct GuestBookFriendGuest {
    std::string PlayfabID;
    std::string Name;
    std::string ImageUrl;
    std::string FacebookID;

    template<class Archive> void Fields(Archive& a) {
        a("PlayfabID", PlayfabID)("Name", Name)("ImageUrl", ImageUrl)("FacebookID", FacebookID);
    }
};

struct GuestBookFriendsRoom {
    GuestBookFriendGuest Guest;
    std::int64_t CheckInTime = 0;
    std::int64_t Duration = 0;
    Resources Rewards;

    template<class Archive> void Fields(Archive& a) {
        a("Guest", Guest)("CheckInTime", CheckInTime)("Duration", Duration)("Rewards", Rewards);
    }
};

struct GuestBookData {
    int UnlockedLevel = 0; // number of open rooms; 0 while the book is locked
    std::vector<GuestBookRoomData> Rooms;
    std::vector<GuestBookFriendsPendingInvite> FriendsPendingInvites;
    std::vector<GuestBookFriendsReservation> FriendsReservations;
    std::vector<GuestBookFriendsRoom> FriendsRooms; // none or one
    int FriendsCheckedIn = 0;

    template<class Archive> void Fields(Archive& a) {
        a("UnlockedLevel", UnlockedLevel)("Rooms", Rooms)("FriendsPendingInvites", FriendsPendingInvites);
        a("FriendsReservations", FriendsReservations)("FriendsRooms", FriendsRooms);
        a("FriendsCheckedIn", FriendsCheckedIn);
    }
};

}
