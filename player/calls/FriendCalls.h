#pragma once

#include "player/Friends.h"
#include "player/calls/Call.h"

namespace ORVO::Calls {

// By an invitation's link.
struct AddFriend {
    static constexpr const char* Name = "Friends-AddFriend";
    std::string Friend;

    template<class Archive> void Fields(Archive& a) { a("friendPlayFabId", Friend); }
};

// --- Lives, once a day to and from each friend ---

struct FriendsForLives {
    std::vector<FriendInfo> Friends;
    int TotalFriends = 0; // with those who have had theirs

    template<class Archive> void Fields(Archive& a) { a("Friends", Friends)("TotalFriends", TotalFriends); }
};

// To whom the player can still send one today; and whom they can ask for one.
struct GetSendLivesFriends : WithoutFields {
    static constexpr const char* Name = "Friends-GetSendLivesFriends";

    struct Answer {
        std::optional<FriendsForLives> LifeSharing;

        template<class Archive> void Fields(Archive& a) { a("LifeSharing", LifeSharing); }
    };
};
struct GetRequestLivesFriends : GetSendLivesFriends {
    static constexpr const char* Name = "Friends-GetRequestLivesFriends";
};

struct SendLives {
    static constexpr const char* Name = "Friends-SendLives";
    std::vector<std::string> Friends;
    Json Message; // a term, for the friends' own language
    std::optional<int> TotalFriends;

    template<class Archive> void Fields(Archive& a) {
        a("friends", Friends)("message", Message)("total_friends", TotalFriends);
    }
};

struct RequestLives {
    static constexpr const char* Name = "Friends-RequestLives";
    std::vector<std::string> Friends;
    int TotalFriends = 0;

    template<class Archive> void Fields(Archive& a) { a("friends", Friends)("total_friends", TotalFriends); }
};

// --- The letterbox ---

struct GetInboxLivesFriends : WithoutFields {
    static constexpr const char* Name = "Friends-GetInboxLivesFriends";

    struct Answer {
        struct Sharing {
            std::vector<FriendInfo> FreeLives; // from them
            std::vector<FriendInfo> Requests;

            template<class Archive> void Fields(Archive& a) {
                a("FreeLives", FreeLives)("Requests", Requests);
            }
        };
        std::optional<Sharing> LifeSharing;

        template<class Archive> void Fields(Archive& a) { a("LifeSharing", LifeSharing); }
    };
};

struct AcceptLives {
    static constexpr const char* Name = "Friends-AcceptLives";
    std::vector<std::string> Friends;

    template<class Archive> void Fields(Archive& a) { a("friends", Friends); }
};

struct InboxLives {
    bool HasSentLives = false, HasLiveRequests = false;

    template<class Archive> void Fields(Archive& a) {
        a("HasSentLives", HasSentLives)("HasLiveRequests", HasLiveRequests);
    }
};

struct InboxGuests {
    bool HasPendingInvites = false, CanCheckInFriend = false;

    template<class Archive> void Fields(Archive& a) {
        a("HasPendingInvites", HasPendingInvites)("CanCheckInFriend", CanCheckInFriend);
    }
};

struct PullInboxNotifications : WithoutFields {
    static constexpr const char* Name = "Friends-PullInboxNotifications";

    struct Answer {
        std::optional<InboxLives> LifeSharing;
        std::optional<InboxGuests> GuestBookNotifications;

        template<class Archive> void Fields(Archive& a) {
            a("LifeSharing", LifeSharing)("GuestBookNotifications", GuestBookNotifications);
        }
    };
};

// The player's two accounts side by side, to choose from.
struct CompareSocialAccounts {
    static constexpr const char* Name = "Account-GetFacebookAccountComparison";
    static constexpr bool Matters = true;
    using Answer = Json;
    std::string SocialId;

    template<class Archive> void Fields(Archive& a) { a("facebookId", SocialId); }
};
struct CompareAccounts {
    static constexpr const char* Name = "Account-GetAccountComparison";
    static constexpr bool Matters = true;
    using Answer = Json;
    std::string OtherPlayerId;

    template<class Archive> void Fields(Archive& a) { a("otherPlayFabId", OtherPlayerId); }
};

}
