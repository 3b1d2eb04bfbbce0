/*
 * Checks the time that the backend gives each player, which must go on however the machine's clock
 * is set. The constructor plays an account into the middle of its daily presents, events, leader
 * board, piggy bank and star pass, and keeps a copy of its data folder. A test calls `Rewind` to
 * get that copy back and then `StartAt`, which sets the clock, starts the backend and returns the
 * player's own time. `Rewind` and `Kill` leave no backend behind, so a start has to follow before
 * anything else is asked of it.
 */
#include "tests/backend/BackendFixture.h"

#include "player/calls/GuestCalls.h"
#include "player/calls/PlayerCalls.h"

#include <fstream>

using namespace ORVO;

namespace {

// In milliseconds, as the backend counts. `Clock::Advance` takes seconds, so these are divided by
// 1000 on their way to it.
constexpr std::int64_t Minute = 60000, Hour = 60 * Minute, Day = 24 * Hour;

// Somebody in the middle of everything that has its time, who plays each day.
class ClockTest : public BackendTest {
protected:
    // Leaves the state that `Rewind` brings back. The events are written before the first
    // `StartAt`, so that the backend finds them when it starts.
    ClockTest() {
        std::ofstream(folder / "assets/data/Events.json") << R"({
            "OnboardingEvent": {
                "Id": 1, "EventType": 0, "SkinId": "grower_1", "MinLevel": 9, "EndTime": 432000000,
                "Tiers": [{"Amount": 20, "Rewards": [{"ResourceType": 1, "ID": "CN", "Amount": 1}]}]
            },
            "Events": [{
                "Id": 7, "EventType": 5, "SkinId": "leaderboard_1", "MinLevel": 10,
                "Returns": {"Every": 14, "Hours": 336},
                "Tiers": [{"Amount": 40, "Rewards": [{"ResourceType": 2, "ID": "booster_2", "Amount": 1}]}]
            }]
        })";
        AddLevels(60);
        // Four days in a row with a present claimed on each, which is the row of four that later
        // tests count on. The first two days lose their level, the last two win it.
        for (int day = 0; day < 4; ++day) {
            StartAt(Clock::Utc() + Day);
            Run(Calls::ClaimDailyBonus());
            PlayLevel({.Won = day > 1, .ColorBoosterTilesHit = 0});
        }
        while (Stored().CurrentLevel < 40)
            Win(0);
        // The first win brings the 40 tiles that the leader board event asks for. The status call
        // in between lets the board open, and only then do the 500 tiles count as points on it.
        StartAt(Clock::Utc() + 20 * Minute); // the piggy bank comes
        Win(40);
        Run(Calls::LeaderBoardStatus());
        Win(500);
        Run(Calls::LeaderBoardStatus());
        PlayLevel(false);
        const PlayerRecords me = Stored();
        // If one of these weren't running, the tests below would compare records in which nothing
        // can go wrong. Position 0 is the first place.
        EXPECT_EQ(me.LeaderBoard->Find(player)->Position, 0);
        EXPECT_GT(me.PiggyBank->Progress, 0);
        EXPECT_TRUE(FirstEvent(me));
        EXPECT_EQ(me.DailyBonus.Rewards.size(), 4u);
        EXPECT_GT(me.StarPassState.Progress, 0);
        // The backend has to be closed before its folder is copied, so that the copy holds all
        // that it writes at its end.
        backend.reset();
        std::filesystem::copy(folder / "data", folder / "before");
        // The copy ends ten minutes before `today`, so `today - 10 * Minute` is the last moment
        // that the player has seen.
        today = Clock::Utc() + 10 * Minute;
    }

    // Returns the player's own time.
    std::int64_t StartAt(std::int64_t time) {
        // The clock is set before the restart, so that the new backend never sees the time of the
        // old one.
        Clock::MakeVirtual(time);
        Restart();
        LogIn();
        Run(Calls::ServiceCheck()); // the game may tell of something before it knows the time
        return LoginData().ServerTime.AsInteger();
    }
    void Win(int tiles) { PlayLevel({.Won = true, .CoinsGained = 50, .ColorBoosterTilesHit = tiles}); }
    void Rewind() {
        backend.reset();
        std::filesystem::remove_all(folder / "data");
        std::filesystem::copy(folder / "before", folder / "data");
    }
    // What the game would still have written at its end is lost.
    void Kill() {
        // The copy is taken while the backend still runs. What it writes when it is closed goes
        // into the folder that is then removed, and the copy takes its place.
        std::filesystem::copy(folder / "data", folder / "killed");
        backend.reset();
        std::filesystem::remove_all(folder / "data");
        std::filesystem::rename(folder / "killed", folder / "data");
    }
    static const PlayerEvent* FirstEvent(const PlayerRecords& me) {
        for (const PlayerEvent& event : me.Match3Events.Events)
            if (event.Onboarding)
                return &event;
        return nullptr;
    }
    // All that is stored for the player but the record of the clock itself, which may well
    // remember that the clock was wrong.
    OrderedMap<std::string, std::string> Records() {
        auto texts = backend->Stored(player).Texts;
        texts.Remove("Clock");
        return texts;
    }

    // A little after the kept state, in the player's time. It is set once in the constructor, and
    // tests reckon from it.
    std::int64_t today;
};

// In days. 0.04 of a day is 57.6 minutes, just below the hour that the time may be ahead, and
// 21000 days are more than 57 years.
constexpr double Wrong[] = {-21000, -3650, -365, -15, -3, -1, -0.5, -0.04, 0.04, 0.5, 1, 5, 30, 365, 3650};

}

// But for an hour, as their time never runs back.
TEST_F(ClockTest, AStartWithAWrongClockLeavesNoTrace) {
    // What a player has who only ever started at that time, by the time. Many of the wrong starts
    // end at the same one, so each is worked out once.
    std::map<std::int64_t, OrderedMap<std::string, std::string>> expected;
    // The right clock may be a little slow. After a day off, a start a day behind brings that day's present.
    for (std::int64_t next : {today + Minute, today - 15 * Minute, today + 40 * Hour}) {
        std::vector<std::vector<double>> starts = {{-30, 5}, {5, -30}, {30, 1}, {1, 30, -1}, {-1, 5, -3650}};
        for (double days : Wrong)
            starts.push_back({days});
        for (const std::vector<double>& wrong : starts) {
            SCOPED_TRACE(ToJson(wrong).Dump());
            Rewind();
            // The wrong starts come one after another on the same data, and the right one follows
            // them.
            for (double days : wrong)
                StartAt(next + std::int64_t(days * double(Day)));
            const std::int64_t now = StartAt(next);
            // For `today - 15 * Minute` the later of the two is `today - 10 * Minute`, so the
            // player may be at `today + 50 * Minute` at most.
            EXPECT_LE(now, std::max(next, today - 10 * Minute) + Hour);
            const auto records = Records();
            if (!expected.contains(now)) {
                // The comparison starts at the time that came out, not at `next`. Otherwise the
                // allowed hour alone could make the records differ.
                Rewind();
                StartAt(now);
                expected[now] = Records();
            }
            for (const auto& [name, text] : expected[now])
                EXPECT_EQ(records.Get(name), text) << name;
        }
    }
}

TEST_F(ClockTest, TimeGoesOnForWhoOnlyLooksIn) {
    // `putBack` is how far the clock lies behind `today` at the first look, and a negative one
    // puts it ahead. `away` is the time between two visits and `stays` the length of one.
    struct Case {
        const char* name;
        std::int64_t putBack, away, stays;
    };
    for (const Case& c : {
             Case{"the clock was two hours ahead", 2 * Hour, 5 * Minute, 10 * Minute},
             Case{"most of an hour", 50 * Minute, 5 * Minute, 10 * Minute},
             Case{"a night", 8 * Hour, 3 * Hour, 2 * Hour},
             Case{"a month", 30 * Day, 20 * Hour, 5 * Minute},
             Case{"it is slow now", -3 * Hour, 30 * Minute, 10 * Minute},
             Case{"it always begins at the same time", 0, 0, 40 * Minute},
         }) {
        SCOPED_TRACE(c.name);
        Rewind();
        std::int64_t last = 0, machine = today - c.putBack;
        // With nothing for `away` the machine begins each visit at the same time, as if it forgot
        // the time when it is switched off. Otherwise its clock moves on by the visit and the
        // pause.
        for (int look = 0; look < 20; ++look, machine += c.away + (c.away ? c.stays : 0)) {
            const std::int64_t now = StartAt(machine);
            // Of a long pause only half an hour is asked for: three hours away must bring at least
            // 30 minutes, five minutes away all five. The first look has nothing before it to be
            // measured by.
            EXPECT_GE(now, last + (look > 0 ? std::min(c.away, 30 * Minute) : 0)) << look;
            Clock::Advance(double(c.stays) / 1000);
            last = now + c.stays - 1; // the backend counts whole milliseconds
        }
    }
}

// Whatever happens to the clock, and however the game ends: only a moment that lies more than an hour ahead
// by that clock can come again, and none in which they did something.
TEST_F(ClockTest, NobodySeesATimeBeforeTheOneTheyHaveSeen) {
    // What the machine's clock showed and what the player's own time was at the same moment.
    struct Moment {
        std::int64_t Machine, Own;
    };
    constexpr std::int64_t off[] = {-30 * Day, -8 * Hour,   -2 * Hour, -50 * Minute,
                                    0,         50 * Minute, 3 * Hour,  5 * Day};
    // It stops at the first seed that fails. The same seed draws the same visits again, so a
    // failure can be repeated.
    for (unsigned seed = 1; seed <= 3 && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        Rewind();
        std::mt19937 random(seed);
        // Draws from 0 to `below - 1`, so `draw(2)` is true half of the time and `draw(3)` two
        // times out of three.
        auto draw = [&](std::int64_t below) { return std::int64_t(random() % std::uint64_t(below)); };
        std::vector<Moment> seen;
        std::int64_t real = today, wrong = 0;
        for (int visit = 0; visit < 25; ++visit) {
            // `real` is the true time and only grows. The error of the clock stays for two visits
            // out of three and is drawn anew for the third.
            real += draw(2) ? draw(Hour) : draw(20 * Hour);
            wrong = draw(3) ? wrong : off[draw(std::size(off))];
            const std::int64_t machine = real + wrong, begins = StartAt(machine);
            // Moments more than an hour ahead of the clock may come again, so they are forgotten.
            // All the others must lie behind the player.
            std::erase_if(seen, [&](const Moment& one) { return one.Machine > machine + Hour; });
            for (const Moment& one : seen)
                ASSERT_GE(begins, one.Own) << visit;
            if (draw(6) == 0) {
                Run(Calls::ServiceCheck());
                PlayLevel(false);
                // Who has played must never get behind this moment. With 0 as the machine's time
                // it is never forgotten above, and it stands for all the earlier ones, which were
                // just found to lie before it.
                seen = {{0, begins}};
            }
            const std::int64_t stays = draw(2) ? draw(10 * Minute) : draw(3 * Hour);
            Clock::Advance(double(stays) / 1000);
            Run(Calls::ServiceCheck()); // as the backend sees to it each minute by itself
            seen.push_back({machine + stays, begins + stays - 1}); // it counts whole milliseconds
            real += stays;
            if (draw(2))
                Kill();
        }
        TakeLog(); // there may be no life left to lose
    }
}

// Somebody plays each day, by a clock that is so many days ahead.
TEST_F(ClockTest, WhoPlaysWithAWrongClockGoesOn) {
    struct Case {
        const char* name;
        // By how many days the clock is ahead at each of the starts, which are 25 hours apart.
        std::vector<double> ahead;
        bool rowGoesOn;
    };
    for (const Case& c : {
             Case{"half a day ahead, once", {0.5, 0, 0}, true},
             Case{"most of a day ahead, once", {0.9, 0, 0}, true},
             Case{"two systems, one of them 13 hours off", {0.54, 0, 0.54, 0, 0.54}, true},
             Case{"an empty battery, now and then", {-21000, 0, -21000, 0}, false},
             Case{"a month ahead, once", {30, 0, 0}, false},
             Case{"ten years ahead, and a month", {3650, 0, 30, 0}, false},
         }) {
        SCOPED_TRACE(c.name);
        Rewind();
        std::int64_t last = 0, freeUntil = 0, real = today;
        // The presents that the constructor has claimed.
        std::size_t row = 4;
        for (double ahead : c.ahead) {
            // Half a day ahead, the first start lies 37 hours after `today` and the second, with
            // the right clock, 50 hours after it. So the clock itself still moves forward there,
            // but not after a month ahead.
            const std::int64_t now = StartAt((real += 25 * Hour) + std::int64_t(ahead * double(Day)));
            const PlayerRecords me = Stored();
            EXPECT_GT(now, last) << "time goes on";
            // The end of the free lives was noted after the last reward, and a new start must not
            // move it.
            EXPECT_EQ(me.Buffs.UnlimitedLives, freeUntil) << "and what runs for an hour with it";
            if (c.rowGoesOn) {
                EXPECT_GE(me.DailyBonus.Rewards.size(), row);
            }
            // A full row counts as 0, as the next present begins a new one and the list may be
            // short again.
            row = me.DailyBonus.Rewards.size() % Shipped().DailyBonus.size();
            if (!me.DailyBonus.Claimed)
                Run(Calls::ClaimDailyBonus());
            Win(10);
            Run(Calls::ClaimStarPassRewards{{{0, false}}, me.StarPassState.CurrentSeasonId});
            freeUntil = Stored().Buffs.UnlimitedLives;
            EXPECT_EQ(Stored().CurrentLevel, me.CurrentLevel + 1);
            last = now;
        }
        TakeLog(); // the reward comes once in a season
    }
}

// Or no life would come back before the next start.
TEST_F(ClockTest, TimePassesDuringAVisitAfterTheClockWasPutBack) {
    Rewind();
    // The clock is behind the last moment that the player has seen, so their time can't simply
    // follow it.
    StartAt(today - 2 * Hour);
    PlayLevel(false);
    const int left = Stored().Lives.GetRealValue();
    // The recharge time is in minutes and `Advance` takes seconds. One more second makes sure that
    // the life is due.
    Clock::Advance(60 * ParseInt(Shipped().Globals.LifeRechargeTime) + 1);
    Run(Calls::ServiceCheck());
    EXPECT_GT(Stored().Lives.GetRealValue(), left);
}

TEST_F(ClockTest, TimeAwayCountsInFullOnceTheClockWasPutBack) {
    Rewind();
    const std::int64_t machine = today - 3 * Day, first = StartAt(machine);
    Win(10);
    // Five hours by the wrong clock are five hours for the player, although that clock is still
    // almost three days behind what they have seen.
    EXPECT_NEAR(double(StartAt(machine + 5 * Hour) - first), 5 * Hour, Minute);

    // … also for who only looks in, to see whether there are lives again.
    Rewind();
    const std::int64_t right = today - 8 * Hour, look = StartAt(right);
    // Each start is measured from the same first look, so small losses at the starts would add up
    // and show.
    for (std::int64_t later : {5 * Minute, Hour, 4 * Hour})
        EXPECT_NEAR(double(StartAt(right + later) - look), double(later), Minute);
}

// Two accounts on one device, one of which has played while the clock was a month ahead.
TEST_F(ClockTest, EachAccountHasItsOwnTime) {
    Rewind();
    StartAt(today);
    LogIn("another device");
    // `StartAt` logs in the first account again, so it is that one which plays a month ahead. The
    // other has only seen `today`.
    StartAt(today + 30 * Day);
    Win(0);
    const std::int64_t ahead = StartAt(today);
    ASSERT_GT(ahead, today + 29 * Day);
    Clock::Advance(600);
    LogIn("another device");
    // The other account follows the clock exactly, while the first goes on from its month ahead.
    EXPECT_EQ(LoginData().ServerTime.AsInteger(), Clock::Utc());
    LogIn();
    EXPECT_GE(LoginData().ServerTime.AsInteger(), ahead + 10 * Minute);
}

TEST_F(ClockTest, ASeasonThatEndsByAWrongClockPaysOnce) {
    for (bool atOnce : {true, false}) {
        Rewind();
        StartAt(today + 30 * Day);
        // How many rewards of the last season still wait to be claimed.
        auto owed = [&] { return int(Stored().StarPassState.LastSeasonUnclaimedRewards.size()); };
        const int reached = owed();
        ASSERT_GT(reached, 0);
        if (atOnce)
            Run(Calls::ClaimPreviousSeasonRewards{reached});
        else
            Win(0);
        // Starts with the right clock on days 0, 10, 20 and 30. The last one passes the time that
        // the wrong clock showed, where the season mustn't end for a second time. Rewards that
        // weren't claimed at once must still be there on day 0.
        for (int day = 0; day < 40; day += 10) {
            StartAt(today + day * Day + Hour);
            EXPECT_EQ(owed(), atOnce || day > 0 ? 0 : reached) << day;
            if (owed() > 0)
                Run(Calls::ClaimPreviousSeasonRewards{owed()});
        }
    }
}

TEST_F(ClockTest, AnAccountOfAnOlderGameKeepsItsRowOfPresents) {
    Rewind();
    // `Rewind` has closed the backend, so the record can be changed behind its back. Without
    // `Login` it must still find that the next day continues the row of four.
    Database(folder / "data/backend.db")
        .Run("UPDATE records SET value = json_remove(value, '$.Login') WHERE name = 'Clock'");
    StartAt(today + Day);
    EXPECT_EQ(Stored().DailyBonus.Rewards.size(), 5u);
}
