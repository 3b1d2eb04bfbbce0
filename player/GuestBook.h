#pragma once

#include "base/Json.h"
#include "player/Resource.h"

#include <algorithm>
#include <optional>

namespace ORVO {

// The rooms of the guest house and who stays in them. Times are milliseconds of the server's clock.
struct GuestBookRoomData {
    int GuestID = 0;
    std::int64_t StartTime = 0; // of the stay; 0 until the guest is checked in
    std::int64_t Time = 0;      // how long the stay lasts; 0 without a guest
    Resources Rewards;
    bool Waiting = false; // for the next guest
    bool IsNewGuest = false;

    bool HasGuest() const { return !Waiting && (StartTime != 0 || Time != 0); }
    bool WantsIn() const { return !Waiting && StartTime == 0 && Time > 0; }
    bool WantsOut(std::int64_t now) const { return HasGuest() && !WantsIn() && TimeLeft(now) == 0; }
    std::int64_t TimeLeft(std::int64_t now) const {
        return std::max<std::int64_t>(0, StartTime + Time - now);
    }

    template<class Archive> void Fields(Archive& a) {
        a("GuestID", GuestID)("StartTime", StartTime)("Time", Time)("Rewards", Rewards);
        a("Waiting", Waiting)("IsNewGuest", IsNewGuest);
    }
};

struct GuestBookFriendsPendingInvite {
    std::string PlayerId;
    std::int64_t InviteDate = 0;

    template<class Archive> void Fields(Archive& a) { a("PlayfabID", PlayerId)("InviteDate", InviteDate); }
};

struct GuestBookFriendsReservation {
    std::string PlayerId;
    std::int64_t InviteDate = 0;
    std::string Status; // "invited" while the friend is on the way, then "arrived"
    std::string Name;
    std::string AvatarUrl;
    std::string SocialId;

    template<class Archive> void Fields(Archive& a) {
        a("PlayfabID", PlayerId)("InviteDate", InviteDate)("Status", Status)("Name", Name);
        a("AvatarUrl", AvatarUrl)("FacebookId", SocialId);
    }
};

struct GuestBookFriendGuest {
    std::string PlayerId;
    std::string Name;
    std::string ImageUrl;
    std::string SocialID;

    template<class Archive> void Fields(Archive& a) {
        a("PlayfabID", PlayerId)("Name", Name)("ImageUrl", ImageUrl)("FacebookID", SocialID);
    }
};

struct GuestBookFriendsRoom {
    GuestBookFriendGuest Guest;
    std::int64_t CheckInTime = 0;
    std::int64_t Duration = 0;
    Resources Rewards;

    std::int64_t TimeLeft(std::int64_t now) const {
        return std::max<std::int64_t>(0, CheckInTime + Duration - now);
    }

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

    // Somebody wants in or out. `withNewGuests`: also who hasn't been announced yet.
    bool HasAction(std::int64_t now, bool withNewGuests) const;
    const GuestBookFriendsReservation* ArrivedFriend() const; // the first; null for none
    bool ExpectsFriend() const;                               // who has been invited and isn't staying yet
    // Who has come last and is still to be announced; null for nobody.
    GuestBookRoomData* NewGuest();

    template<class Archive> void Fields(Archive& a) {
        a("UnlockedLevel", UnlockedLevel)("Rooms", Rooms)("FriendsPendingInvites", FriendsPendingInvites);
        a("FriendsReservations", FriendsReservations)("FriendsRooms", FriendsRooms);
        a("FriendsCheckedIn", FriendsCheckedIn);
    }
};

// The house has so many rooms for guests, and one for a friend.
inline constexpr int GuestRooms = 7;

// There are more guests than faces, and a free one for whoever comes into the last free room.
inline constexpr int GuestFaces = 8;
inline int FaceOf(int guest) { return (guest % GuestFaces + GuestFaces) % GuestFaces; }

namespace Rules {

// They do nothing, and say so, unless the room has a guest who wants that.
bool CheckInGuest(GuestBookData& book, int room, std::int64_t now);
// Returns what the guest pays. The room then waits for the next one.
std::optional<Resources> CheckOutGuest(GuestBookData& book, int room, std::int64_t now);
std::optional<Resources> CheckOutFriend(GuestBookData& book, const std::string& id, std::int64_t now);

}

}
