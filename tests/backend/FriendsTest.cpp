/*
 * Checks what players on one backend do with each other: invite, send and ask for lives, and
 * visit. A test changes sides by logging in on another device, which also changes `player`, so ids
 * are kept in variables first. What one side does is then looked up in the lists that the other
 * side gets.
 */
#include "tests/backend/BackendFixture.h"

#include "player/calls/FriendCalls.h"
#include "player/calls/GuestCalls.h"
#include "player/calls/PlayerCalls.h"

#include <algorithm>

using namespace ORVO;

namespace {

class FriendsTest : public BackendTest {
protected:
    // How often the lists of the player who is logged in name that one.
    int Count(const std::vector<FriendInfo>& list, const std::string& id) {
        // It counts instead of only searching, so that a friend who is listed twice shows up.
        return int(std::count_if(list.begin(), list.end(),
                                 [&](const FriendInfo& info) { return info.PlayerId == id; }));
    }
    std::vector<FriendInfo> Friends() {
        return FromJson<Calls::GetSendLivesFriends::Answer>(Run(Calls::GetSendLivesFriends()))
            .LifeSharing->Friends;
    }
    std::vector<FriendInfo> LivesInInbox() {
        return FromJson<Calls::GetInboxLivesFriends::Answer>(Run(Calls::GetInboxLivesFriends()))
            .LifeSharing->FreeLives;
    }
};

}

TEST_F(FriendsTest, AnInvitationMakesTwoPlayersFriends) {
    std::string inviter = player;
    // A new player already has some friends, and the second account is expected to have as many,
    // so the invitation must add exactly one.
    std::size_t madeUp = Friends().size();
    LogIn("another device");
    std::string invited = player;
    // Only the first of these makes a friend. The same one again, the player themselves, an
    // unknown id and an empty one must change nothing.
    for (const std::string& id : {inviter, inviter, invited, std::string("nobody"), std::string()})
        Run(Calls::AddFriend{id});
    EXPECT_EQ(Count(Friends(), inviter), 1);
    EXPECT_EQ(Friends().size(), madeUp + 1);
    EXPECT_EQ(LivesInInbox().size(), 1u); // the one that waits for every new player
    LogIn();
    EXPECT_EQ(Count(Friends(), invited), 1) << "both know it at once";
    LogIn("another device");

    // The list of those who can get lives loses the inviter for the day, but only on this side:
    // the inviter can still send some back.
    Run(Calls::SendLives{{inviter}});
    EXPECT_EQ(Count(Friends(), inviter), 0); // once a day
    LogIn();
    EXPECT_EQ(Count(Friends(), invited), 1);
    EXPECT_EQ(Count(LivesInInbox(), invited), 1);
    Run(Calls::AcceptLives{{invited}});
    EXPECT_EQ(Count(LivesInInbox(), invited), 0);
}

TEST_F(FriendsTest, WhoseNameCannotBeReadStaysAFriend) {
    const std::string inviter = player;
    LogIn("another device");
    Run(Calls::AddFriend{inviter});
    // A lone brace isn't JSON, so the inviter's profile can't be read while the friendship itself
    // is untouched.
    Database(folder / "data/backend.db")
        .Run("UPDATE records SET value = '{' WHERE name = 'Profile' AND account = ?", inviter);
    EXPECT_EQ(Count(Friends(), inviter), 1);
    EXPECT_EQ(Friends().back().Name(), "");
    Run(Calls::SendLives{{inviter}});
    LogIn();
    // The one that waits for every new player, and the one from the friend.
    EXPECT_EQ(LivesInInbox().size(), 2u);
    TakeLog();
}

// What players ask of each other the other one answers, and nobody for them.
TEST_F(FriendsTest, PlayersAnswerThemselves) {
    std::string guest = player;
    LogIn("another device");
    std::string host = player;
    Run(Calls::AddFriend{guest});
    auto inbox = [&] {
        return *FromJson<Calls::GetInboxLivesFriends::Answer>(Run(Calls::GetInboxLivesFriends())).LifeSharing;
    };
    auto isInvitedBy = [&](const std::string& id) {
        auto answer = FromJson<Calls::GetGuestBookFriends::Answer>(Run(Calls::GetGuestBookFriends()));
        return std::any_of(answer.Friends->begin(), answer.Friends->end(), [&](const auto& one) {
            return one.PlayerId == id && one.FriendReservationInvited;
        });
    };
    // Reads the host's book from what is stored, so it can be asked for while the guest is logged
    // in.
    auto book = [&]() -> GuestBookData { return backend->Stored(host).Player.GuestBook; };
    Run(Calls::RequestLives{{guest}});
    Run(Calls::InviteFriends{{guest}});
    // An hour in which the guest does nothing. The request and the invitation must still be open
    // after it.
    Clock::Advance(3600);
    EXPECT_EQ(Count(inbox().FreeLives, guest), 0);
    EXPECT_EQ(book().FriendsPendingInvites.size(), 1u);

    // A friend without an invitation, so that the guest's list has somebody who must not count as
    // one who invites.
    LogIn("a third one");
    Run(Calls::AddFriend{guest}); // who invites nobody
    LogIn();
    EXPECT_TRUE(FromJson<Calls::PullInboxNotifications::Answer>(Run(Calls::PullInboxNotifications()))
                    .GuestBookNotifications->HasPendingInvites);
    EXPECT_EQ(Count(inbox().Requests, host), 1);
    EXPECT_TRUE(isInvitedBy(host));
    // The repeated answer must not add a second reservation, which is counted below.
    for (int i = 0; i < 2; ++i) { // the second time there is nothing to answer any more
        Run(Calls::SendLives{{host}});
        Run(Calls::AcceptInvitations{{{host}}});
    }
    EXPECT_EQ(Count(inbox().Requests, host), 0);
    EXPECT_FALSE(isInvitedBy(host));
    EXPECT_EQ(book().FriendsReservations.size(), 1u);

    LogIn("another device");
    LoginData();
    EXPECT_EQ(Count(inbox().FreeLives, guest), 1);
    Clock::Advance(3600);
    // The reservation becomes a room with the guest in it. Another invitation to somebody who has
    // a room must leave nothing pending.
    Run(Calls::CheckInFriend{guest});
    ASSERT_EQ(book().FriendsRooms.size(), 1u);
    EXPECT_EQ(book().FriendsRooms.front().Guest.PlayerId, guest);
    Execute(Calls::InviteFriends{{guest}});
    EXPECT_TRUE(book().FriendsPendingInvites.empty()) << "who is here";
    TakeLog();
    // A day later the guest can leave, and the room must be gone with them.
    Clock::Advance(24 * 3600);
    Run(Calls::CheckOutFriend{{guest}});
    EXPECT_TRUE(book().FriendsRooms.empty());
}
