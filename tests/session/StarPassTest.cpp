/*
 * Takes the season pass through claims, restarts, clock jumps and late answers, and checks that
 * its rewards, lives and purchase come once. The fixture logs a player in and plays up to nine
 * points of progress, with the queue to the backend emptied. Deeds change the local player at
 * once, while their calls wait in BackendQueue: Tell lets them through, and StartAgain kills the
 * game and logs in anew. What a test does between these steps decides what the backend knew when
 * the season ended.
 */
#include "tests/session/GameBook.h"
#include "tests/session/GameTest.h"

#include "backend/Database.h"
#include "platform/Controls.h"
#include "platform/Files.h"
#include "player/calls/LevelCalls.h"
#include "session/services/PurchaseManager.h"

using namespace ORVO;

namespace {

// A player in the middle of a season, with the first two tiers reached.
class StarPassDeedsTest : public GameTest {
protected:
    // Progress is still 0 at level 14, and three more wins make it 9, so 3 for each. Tell leaves
    // no call of the preparation in the queue to mix with those of a test.
    StarPassDeedsTest() {
        LogIn();
        while (Player::Instance.CurrentLevel < 14) {
            PlayLevel(true);
            Engine::RunFor(0.2);
        }
        EXPECT_EQ(State().Progress, 0);
        for (int i = 0; i < 3; ++i)
            PlayLevel(true);
        Tell();
        EXPECT_EQ(State().Progress, 9);
    }
    static StarPassState& State() { return Player::Instance.StarPassState; }
    // An ASSERT leaves only this helper: if the queue isn't empty in time, the failure is noted
    // and the test goes on.
    static void Tell() {
        ASSERT_TRUE(Engine::RunUntil([] { return BackendQueue::IsQueueEmpty(); }, 60));
    }
    // Needs a running season. The times are in milliseconds and Advance takes seconds: with 90500
    // ms left the clock moves by 90.5 + 1 = 91.5, and so lands behind the end, not on it.
    static void SleepOverTheEnd() {
        Clock::Advance(double(Player::Instance.GetCurrentSeason()->EndTime -
                              BackendSession::GetServerTimeMilliseconds()) /
                           1000 +
                       1);
    }
    void StartAgain() {
        KillAndRestart();
        LogIn();
    }
};

}

TEST_F(StarPassDeedsTest, RewardsComeOnceWheneverTheSeasonEnds) {
    GameBook book(backend, between);
    const int before = Coins();
    // A copy, because it is still used after the restart and after the season's end.
    const Season season = *Player::Instance.GetCurrentSeason();
    ASSERT_EQ(season.Tiers[0].FreeRewards[0].ID, Currency::Coins);
    const int coins = season.Tiers[0].FreeRewards[0].Amount;
    EXPECT_EQ(Deeds::ClaimStarPassReward(season, 0, true).size(), 1u);
    StartAgain(); // before it was reported
    EXPECT_EQ(Coins(), before + coins);
    EXPECT_TRUE(Deeds::ClaimStarPassReward(season, 0, true).empty());
    clockLag = 5e9; // free lives count from when they are told
    EXPECT_EQ(Deeds::ClaimStarPassReward(season, 0, false).size(), 1u);
    SleepOverTheEnd();
    // Both claims of the first tier are reported only now, when their season is already over, and
    // still have to count.
    Deeds::ReportStarPassRewards();
    ExpectInStep();
    EXPECT_EQ(Coins(), before + coins);

    // Two reached tiers hold four rewards, and the two of the first tier were claimed above, so
    // the second tier's two are left.
    EXPECT_EQ(State().LastSeasonUnclaimedRewards.size(), 2u);
    const int booster = Player::Instance.BoosterAmount[0];
    Deeds::ClaimPreviousSeasonRewards();
    StartAgain();
    EXPECT_TRUE(State().LastSeasonUnclaimedRewards.empty());
    EXPECT_GT(Player::Instance.BoosterAmount[0], booster);
    EXPECT_EQ(Coins(), before + coins);
}

TEST_F(StarPassDeedsTest, ABoosterFromATierCanBeUsedAtOnce) {
    Player& player = Player::Instance;
    const Season& season = *player.GetCurrentSeason();
    // The last character of the ID counts from 1 and the slots from 0: an ID that ends in 3 means
    // slot 2.
    const int slot = season.Tiers[1].FreeRewards[0].ID.back() - '1';
    auto playWithIt = [&] {
        player.boosterStates[slot] = true;
        PlayLevel(false);
    };
    // With the stock used up, the booster played below can only be the one from the tier.
    while (player.BoosterAmount[slot] > 0)
        playWithIt();
    EXPECT_FALSE(Deeds::ClaimStarPassReward(season, 1, true).empty());
    playWithIt();
    ExpectInStep();
}

// As many as after the next login.
TEST_F(StarPassDeedsTest, ASeasonBringsItsLivesAtOnce) {
    const int lives = Player::Instance.GetRealLives();
    EXPECT_GT(lives, ParseInt(CurrentTitle().Globals.LifeMax));
    StartAgain();
    EXPECT_EQ(Player::Instance.GetRealLives(), lives);
}

TEST_F(StarPassDeedsTest, ALevelThatIsLostAsTheSeasonEndsCostsOneLife) {
    const int lives = Player::Instance.GetRealLives();
    SleepOverTheEnd();
    PlayLevel(false);
    Tell();
    EXPECT_EQ(Player::Instance.GetRealLives(), lives - 1);
    // The login brings the backend's count, which must have lost the same single life and not the
    // season's extra ones as well.
    StartAgain();
    EXPECT_EQ(Player::Instance.GetRealLives(), lives - 1);
}

// The last level was lost as the season ended, and its answer comes when the rewards have been fetched.
TEST_F(StarPassDeedsTest, ALateAnswerBringsNoRewardTwice) {
    clockLag = 5e9; // free lives count from when they are told
    Deeds::LoadLevel(*GameRoot::Instance, [](const Json&) {});
    Deeds::StartLevel(Player::Instance.CurrentLevelVersion);
    Tell();
    SleepOverTheEnd();
    // The start of the level is already told, so the delay meets its end. The rewards are claimed
    // while that answer is on its way, and a state in it from before the claim must not bring them
    // back.
    GameBackend::FailNext(Calls::LevelPlayed::Name, {.Delay = 20});
    Deeds::FinishLevel({});
    EXPECT_FALSE(Deeds::ClaimPreviousSeasonRewards().empty());
    Tell();
    EXPECT_TRUE(Deeds::ClaimPreviousSeasonRewards().empty());
    ExpectInStep();
}

// The next season ends with the call still on its way: what is forgotten there waits for its own turn.
TEST_F(StarPassDeedsTest, ForgottenRewardsAreFetchedSeasonBySeason) {
    clockLag = 5e9; // free lives count from when they are told
    Player::GetLocalSaveData().LastSeenStarPassProgress = 9;
    SleepOverTheEnd();
    // There may be days without a season, so the clock goes on day by day until the next one has
    // begun.
    while (!Player::Instance.GetCurrentSeason())
        Clock::Advance(24 * 3600);
    EXPECT_EQ(Player::GetLocalSaveData().LastSeenStarPassProgress, 0) << "of the new season";
    StartAgain();
    GameBackend::FailNext(Calls::ClaimPreviousSeasonRewards::Name, {.Delay = 20});
    EXPECT_FALSE(Deeds::ClaimPreviousSeasonRewards().empty());
    SleepOverTheEnd();
    // Called for its effect, not its result: asking for the season is what notices that it has
    // ended and puts its rewards aside.
    Player::Instance.GetCurrentSeason();
    const Resources waiting = State().LastSeasonUnclaimedRewards;
    EXPECT_FALSE(waiting.empty());
    ExpectInStep();
    StartAgain();
    EXPECT_EQ(State().LastSeasonUnclaimedRewards, waiting);
}

TEST_F(StarPassDeedsTest, TheClockMayHaveBeenAnywhere) {
    std::size_t owed = 0;
    for (int days : {400, -500, 30}) {
        SCOPED_TRACE(days);
        if (State().IsInSeason() && days == 400)  // no season ends while the clock is behind
            owed += State().Progress > 0 ? 4 : 2; // the first tier needs no stars
        // The jumps add up: 400, then 400 - 500 = -100, then -70 days from the start. So the last
        // one goes forward but is still behind the latest time seen, and ends no season. The
        // 64-bit factor is needed because 400 days are 34560000000 ms, too many for an int.
        Clock::MakeVirtual(Clock::Utc() + days * std::int64_t(24 * 3600000));
        StartAgain();
        const Season* season = Player::Instance.GetCurrentSeason();
        EXPECT_EQ(State().LastSeasonUnclaimedRewards.size(), days == 400 ? owed : 0) << "it goes on";
        EXPECT_TRUE(!season || season->StartTime <= BackendSession::GetServerTimeMilliseconds());
        ExpectInStep();
    }
}

// As an older version of the game may have left the player: in a season, without its pass.
TEST_F(StarPassDeedsTest, APassThatWasPaidForComesOnce) {
    StarPassState without = State();
    without.StarPass = false;
    // Writes past the game into the backend's records. It is done in every round, since the round
    // before may have left the pass there, and the restart after it makes the game read the
    // changed state.
    auto take = [&] {
        Database database(folder / "data/backend.db");
        database.Run("INSERT OR REPLACE INTO records VALUES (?, ?, ?)", BackendSession::PlayerId,
                     RecordNames::StarPassState, ToJson(without).Dump());
    };
    Tracked customer;
    // Each round kills the game one frame later after the click, from 0 to 13 frames, to hit the
    // steps of a purchase in between.
    for (int frames = 0; frames < 14; ++frames) {
        take();
        StartAgain();
        Engine::RunFor(1);
        ASSERT_FALSE(State().StarPass) << frames;
        PurchaseManager::Instance->InitiatePurchase("orvo.seasonpass", "test", customer, {});
        ASSERT_TRUE(Engine::RunUntil([] { return Scenes::FindActive("TestNotice"); }, 5));
        Scenes::FindActive("TestNotice")->GetAllInChildren<Button>().at(0)->Clicked();
        for (int i = 0; i < frames; ++i)
            Engine::Frame();
        // Both are read before the restart changes them. The pass is due if the store still holds
        // a payment or if it had already arrived; a kill before either must leave the player
        // without it.
        const bool paid = Files::Exists("store.json") && Files::Read("store.json") != "[]\n";
        const bool had = State().StarPass;
        StartAgain();
        Engine::RunFor(8);
        EXPECT_EQ(State().StarPass, paid || had) << frames;
        ExpectInStep();
        EXPECT_TRUE(backend->Stored(BackendSession::PlayerId).Purchases.Empty()) << frames;
    }
    // Makes sure that the last round got as far as a pass, or the loop would have proved only that
    // nothing came.
    EXPECT_TRUE(State().StarPass);
}
