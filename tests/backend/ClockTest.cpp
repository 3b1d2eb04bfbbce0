#include "tests/backend/BackendFixture.h"

#include "player/calls/GuestCalls.h"
#include "player/calls/PlayerCalls.h"

using namespace ORVO;

namespace {

constexpr std::int64_t Minute = 60000, Hour = 60 * Minute, Day = 24 * Hour;

// Somebody in the middle of everything that has its time, who plays each day.
class ClockTest : public BackendTest {
protected:
    ClockTest() {
        AddLevels(60);
        for (int day = 0; day < 4; ++day) {
            StartAt(Clock::Utc() + Day);
            Run(Calls::ClaimDailyBonus());
            PlayLevel({.Won = day > 1, .ColorBoosterTilesHit = 0});
        }
        while (Stored().CurrentLevel < 24)
            Win(0);
        StartAt(Clock::Utc() + 20 * Minute); // the piggy bank comes
        Win(40);
        Run(Calls::LeaderBoardStatus());
        Win(500);
        Run(Calls::LeaderBoardStatus());
        PlayLevel(false);
        const PlayerRecords me = Stored();
        EXPECT_EQ(me.LeaderBoard->Find(player)->Position, 0);
        EXPECT_GT(me.PiggyBank->Progress, 0);
        EXPECT_TRUE(FirstEvent(me));
        EXPECT_EQ(me.DailyBonus.Rewards.size(), 4u);
        EXPECT_GT(me.StarPassState.Progress, 0);
        backend.reset();
        std::filesystem::copy(folder / "data", folder / "before");
        today = Clock::Utc() + 10 * Minute;
    }

    void StartAt(std::int64_t time) {
        Clock::MakeVirtual(time);
        Restart();
        LogIn();
        Run(Calls::ServiceCheck()); // the game may tell of something before it knows the time
        LoginData();
    }
    void Win(int tiles) { PlayLevel({.Won = true, .CoinsGained = 50, .ColorBoosterTilesHit = tiles}); }
    void Rewind() {
        backend.reset();
        std::filesystem::remove_all(folder / "data");
        std::filesystem::copy(folder / "before", folder / "data");
    }
    static const PlayerEvent* FirstEvent(const PlayerRecords& me) {
        for (const PlayerEvent& event : me.Match3Events.Events)
            if (event.Onboarding)
                return &event;
        return nullptr;
    }
    OrderedMap<std::string, std::string> Records() {
        auto texts = backend->Stored(player).Texts;
        for (const char* own : {"Clock", "Leaps"})
            texts.Remove(own);
        return texts;
    }

    std::int64_t today;
};

constexpr double Wrong[] = {-21000, -3650, -365, -15, -3, -1, -0.5, -0.04, 0.04, 0.5, 1, 5, 30, 365, 3650};

}

TEST_F(ClockTest, AStartWithAWrongClockLeavesNoTrace) {
    for (std::int64_t next : {today + Minute, today - 15 * Minute}) { // the right one may be a little slow
        Rewind();
        StartAt(next);
        const auto expected = Records();
        for (double days : Wrong) {
            SCOPED_TRACE(ToText(int(days * 24)) + " hours");
            Rewind();
            StartAt(today + std::int64_t(days * double(Day)));
            StartAt(next);
            const auto records = Records();
            for (const auto& [name, text] : expected)
                EXPECT_EQ(records.Get(name), text) << name;
        }
    }
}

// What was won in the wrong days counts as well.
TEST_F(ClockTest, WhoPlaysWithAWrongClockLosesNothing) {
    const PlayerRecords before = (StartAt(today), Stored());
    for (double days : Wrong) {
        SCOPED_TRACE(ToText(int(days * 24)) + " hours");
        Rewind();
        StartAt(today + std::int64_t(days * double(Day)));
        if (const auto& board = Stored().LeaderBoard; board->IsPrizeDue(Clock::Utc()))
            Run(Calls::LeaderBoardEnded());
        if (!Stored().DailyBonus.Claimed)
            Run(Calls::ClaimDailyBonus());
        for (int i = 0; i < 3; ++i)
            Win(10);
        StartAt(today + Hour);
        const PlayerRecords me = Stored();
        EXPECT_EQ(me.LeaderBoard->EndTime, before.LeaderBoard->EndTime);
        EXPECT_EQ(me.LeaderBoard->Find(player)->Position, 0);
        EXPECT_FALSE(me.LeaderBoard->Rewarded);
        EXPECT_EQ(me.PiggyBank->EndTime, before.PiggyBank->EndTime);
        EXPECT_EQ(me.PiggyBank->Progress, before.PiggyBank->Progress + 300);
        ASSERT_TRUE(FirstEvent(me));
        EXPECT_GE(FirstEvent(me)->Progress, FirstEvent(before)->Progress);
        EXPECT_EQ(me.Match3Events.OnboardingEvent.EndTime, before.Match3Events.OnboardingEvent.EndTime);
        EXPECT_EQ(me.DailyBonus.Rewards.size(), 4u);
        EXPECT_GT(me.StarPassState.Progress, before.StarPassState.Progress);
        EXPECT_FALSE(me.StarPassState.HasLastChance(Clock::Utc()));
        EXPECT_EQ(me.CurrentLevel, before.CurrentLevel + 3);
    }
}
