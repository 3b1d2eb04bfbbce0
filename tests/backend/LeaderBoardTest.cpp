#include "tests/backend/BackendFixture.h"

#include "player/calls/PlayerCalls.h"

#include <fstream>

using namespace ORVO;

// A gate that runs for everybody, and takes 30 tiles.
class LeaderBoardTest : public BackendTest {
protected:
    LeaderBoardTest() {
        std::ofstream(folder / "assets/data/Events.json") << R"({"Events": [{
            "Id": 7, "EventType": 5, "SkinId": "leaderboard_1",
            "Returns": {"Every": 14, "First": 1, "Hours": 48},
            "Tiers": [{"Amount": 30, "Rewards": [{"ResourceType": 1, "ID": "CN", "Amount": 70}]}]}]})";
        Restart();
        LogIn();
        LoginData();
    }

    LeaderBoard Look() {
        Json board = Run(Calls::LeaderBoardStatus())["LeaderBoard"];
        return board.IsNull() ? LeaderBoard() : FromJson<LeaderBoard>(board);
    }
    void Sleep(double hours) {
        Clock::Advance(hours * 3600);
        LogIn();
        LoginData();
    }
    void Win(int tiles) { PlayLevel({.Won = true, .ColorBoosterTilesHit = tiles}); }
    LeaderBoardPlayer Me() { return *Stored().LeaderBoard->Find(player); }
};

TEST_F(LeaderBoardTest, OpensBehindItsGateAndPaysOnce) {
    Win(29);
    EXPECT_EQ(Look().Bucket.Players.size(), 0u) << "the gate isn't full";
    Win(1);
    int coins = Coins();
    LeaderBoard board = Look();
    EXPECT_EQ(Look().EndTime, board.EndTime);
    EXPECT_EQ(Coins(), coins + 70);
    EXPECT_EQ(board.Bucket.Players.size(), 30u);

    // Points count, lost levels don't, and the answer brings the place.
    Json answer = PlayLevel({.Won = true, .ColorBoosterTilesHit = 200});
    EXPECT_EQ(FromJson<LeaderBoard>(answer["LeaderBoard"]).Find(player)->Score, 200);
    PlayLevel({.Won = false, .ColorBoosterTilesHit = 50});
    EXPECT_EQ(Me().Score, 200);
    EXPECT_EQ(Me().Position, 0);

    // Nobody takes the prize before the end, nor twice.
    coins = Coins();
    Run(Calls::LeaderBoardEnded());
    EXPECT_EQ(Coins(), coins);
    EXPECT_NE(TakeLog(), "");
    Sleep(73.5);
    Win(100);
    EXPECT_EQ(Me().Score, 200) << "too late";
    coins = Coins();
    const int place = Me().Position;
    const Resources prize = *Title(folder / "assets", 3).LeaderBoardRewards.GetRewards(place);
    Run(Calls::LeaderBoardEnded());
    EXPECT_EQ(Coins(), coins + prize.front().Amount);
    Run(Calls::LeaderBoardEnded());
    EXPECT_EQ(Coins(), coins + prize.front().Amount);
    EXPECT_NE(TakeLog(), "");
}

TEST_F(LeaderBoardTest, WhoPlaysDailyEndsInTheUpperHalfAndSeesPlacesChange) {
    Win(30);
    Look();
    const int daily = Title(folder / "assets", 3).LeaderBoard.DailyPoints;
    std::set<int> places;
    int changes = 0;
    std::vector<LeaderBoardPlayer> before;
    for (int hour = 0; hour < 72; hour += 6) {
        const LeaderBoard board = Look();
        for (const LeaderBoardPlayer& old : before) {
            EXPECT_GE(board.Find(old.PlayerId)->Score, old.Score);
            changes += board.Find(old.PlayerId)->Position != old.Position;
        }
        before = board.Bucket.Players;
        if (hour % 24 == 12)
            for (int level = 0; level < 5; ++level)
                Win(daily / 5);
        places.insert(Me().Position);
        Sleep(6);
    }
    EXPECT_GT(changes, 60);
    EXPECT_GT(places.size(), 4u);
    EXPECT_GE(Me().Position, 3);
    EXPECT_LT(Me().Position, 15);
}

// With a firefly from the start a level brings up to four times as much, and ten fit into half an hour.
TEST_F(LeaderBoardTest, FreeFirefliesDoNotDecideIt) {
    Win(30);
    Look();
    for (int level = 0; level < 10; ++level)
        Win(60);
    EXPECT_EQ((Look(), Me().Position), 0);
    Sleep(71);
    EXPECT_GT((Look(), Me().Position), 0);
}

// The game has run on since the player was the first.
TEST_F(LeaderBoardTest, ThePrizeIsForThePlaceAtTheEnd) {
    Win(30);
    Look();
    Win(200);
    ASSERT_EQ(Me().Position, 0);
    const int coins = Coins();
    Clock::Advance(73.5 * 3600);
    Run(Calls::LeaderBoardEnded());
    ASSERT_GT(Me().Position, 0);
    EXPECT_EQ(Coins(), coins + Shipped().LeaderBoardRewards.GetRewards(Me().Position)->front().Amount);
}

// Somebody's name has got lost with a damaged record, and the player's own place.
TEST_F(LeaderBoardTest, ADamagedBoardIsPlayedOn) {
    Win(30);
    Look();
    Win(60);
    Database(folder / "data/backend.db")
        .Run("UPDATE records SET value = replace(replace(value, '\"rival-3\"', '\"\"'), '\"rival-4\"', "
             "'\"rival-x\"') WHERE name = 'LeaderBoard'");
    EXPECT_EQ(Look().Bucket.Players.size(), 28u);
    EXPECT_EQ(Me().Score, 60);
    Database(folder / "data/backend.db")
        .Run("UPDATE records SET value = replace(value, ?, '') WHERE name = 'LeaderBoard'", player);
    const LeaderBoard board = Look();
    EXPECT_EQ(board.Bucket.Players.size(), 28u);
    ASSERT_TRUE(board.Find(player));
    EXPECT_EQ(board.Find(player)->Metadata.Get("AvatarUrl"), backend->Stored(player).Profile.AvatarUrl);
}

TEST_F(LeaderBoardTest, NoLevelHasMoreTilesThanFit) {
    Win(30);
    Look();
    Win(-5);
    EXPECT_EQ(Me().Score, 0);
    Win(1 << 30);
    EXPECT_EQ(Me().Score, 2000);
}

// The clock may jump over any end.
TEST_F(LeaderBoardTest, NothingIsLostWhenTheClockJumps) {
    Win(30);
    Sleep(100 * 24); // the gate was full, and its event is long over
    const int coins = Coins();
    EXPECT_GT(Look().EndTime, Clock::Utc());
    EXPECT_EQ(Coins(), coins + 70);

    Sleep(30 * 24); // the next gate runs, but first there is a prize
    EXPECT_EQ(Stored().LeaderBoard->GetState(Clock::Utc()), LeaderboardState::Unclaimed);
    EXPECT_TRUE(Stored().Match3Events.Events.empty());
    Run(Calls::LeaderBoardEnded());
    EXPECT_GE(Coins(), coins + 70 + Shipped().LeaderBoardRewards.GetRewards(29)->front().Amount);
}
