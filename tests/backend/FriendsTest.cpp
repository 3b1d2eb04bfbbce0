#include "tests/backend/BackendFixture.h"

#include "player/calls/FriendCalls.h"
#include "player/calls/PlayerCalls.h"

#include <algorithm>

using namespace ORVO;

namespace {

class FriendsTest : public BackendTest {
protected:
    // How often the lists of the player who is logged in name that one.
    int Count(const std::vector<FriendInfo>& list, const std::string& id) {
        return int(std::count_if(list.begin(), list.end(),
                                 [&](const FriendInfo& info) { return info.FriendPlayFabId == id; }));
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
    std::size_t madeUp = Friends().size();
    LogIn("another device");
    std::string invited = player;
    for (const std::string& id : {inviter, inviter, invited, std::string("nobody"), std::string()})
        Run(Calls::AddFriend{id});
    EXPECT_EQ(Count(Friends(), inviter), 1);
    EXPECT_EQ(Friends().size(), madeUp + 1);
    EXPECT_EQ(LivesInInbox().size(), 1u); // the one that waits for every new player

    Run(Calls::SendLives{{inviter}});
    EXPECT_EQ(Count(Friends(), inviter), 0); // once a day
    LogIn();
    EXPECT_EQ(Count(Friends(), invited), 1);
    EXPECT_EQ(Count(LivesInInbox(), invited), 1);
    Run(Calls::AcceptLives{{invited}});
    EXPECT_EQ(Count(LivesInInbox(), invited), 0);
}
