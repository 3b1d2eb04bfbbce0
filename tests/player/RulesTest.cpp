/*
 * Tests the rules by which a player's records change: lives, rewards and costs, offers, levels,
 * events, the leaderboard, the guest book, the star pass and repairs in the world. The tests pass
 * the time to the rules as an argument, so results don't depend on the real clock and a clock that
 * jumps back can be played through. Configuration comes from a TitleData or a calendar, while the
 * player's own state is changed in place. Many tests run a table of named cases, and in several of
 * them one step builds on the state the step before has left, so their order matters.
 */
#include "base/Clock.h"
#include "player/PlayerRecords.h"

#include "player/LevelRecords.h"
#include "player/Losses.h"
#include "player/title/StoreItems.h"
#include "player/title/TitleData.h"

#include <gtest/gtest.h>

#include <functional>

using namespace ORVO;

namespace {

using Clock::Minute;
// The moment from which most tests count. It lies far enough above zero that Now - 50 * Minute is
// still positive and can't be confused with a time that is unset.
constexpr std::int64_t Now = 1000000 * Minute;

// Bundles nest here: "big" holds "small" twice, and "small" holds a booster and an hour of
// unlimited lives. "power_3" is in a bundle but has no entry of its own. The custom data of "pass"
// is JSON inside a string, that of the others a plain object, so both forms are read.
ItemCatalog SomeCatalog() {
    return FromJson<ItemCatalog>(Json::ParseOrThrow(R"({"Catalog": [
        {"ItemId": "booster_2"}, {"ItemId": "power_1", "VirtualCurrencyPrices": {"CN": 300}},
        {"ItemId": "lives_1h", "CustomData": {"type": "UnlimitedLives", "value": 3600000}},
        {"ItemId": "pass", "CustomData": "{\"type\": \"seasonpass\"}"},
        {"ItemId": "bank", "CustomData": {"type": "piggybank"}},
        {"ItemId": "small", "Bundle": {"BundledItems": ["booster_2", "lives_1h"]}},
        {"ItemId": "big", "Bundle": {"BundledItems": ["small", "small", "power_3", "pass", "bank"],
                                     "BundledVirtualCurrencies": {"CN": 500, "LI": 2}}}
    ]})"));
}

}

// A life comes back every 20 minutes until there are five, and only when the time is past
// NextLifeTime, not when it is equal. After a long absence with 3 lives, they return at Now - 50
// and Now - 30 minutes. That makes 5, and NextLifeTime stops at Now - 10.
TEST(Lives, ComeBackOneByOne) {
    struct Case {
        const char* name;
        int lives;
        std::int64_t next, now;
        int expected;
        std::int64_t expectedNext;
    };
    // A wait longer than one interval can only come from a changed clock. It is cut to 20 minutes
    // from now, or the player would wait a month for a life.
    for (const Case& c : {
             Case{"not yet", 3, Now, Now, 3, Now},
             Case{"the clock was a month ahead", 3, Now + 43200 * Minute, Now, 3, Now + 20 * Minute},
             Case{"one", 3, Now, Now + 1, 4, Now + 20 * Minute},
             Case{"long away: only what fits", 3, Now - 50 * Minute, Now, 5, Now - 10 * Minute},
             Case{"full ones wait for nothing", 5, Now - 50 * Minute, Now, 5, Now - 50 * Minute},
         }) {
        Lives lives(c.lives);
        lives.NextLifeTime = c.next;
        lives.Recharge(c.now);
        EXPECT_EQ(lives.GetRealValue(), c.expected) << c.name;
        EXPECT_EQ(lives.NextLifeTime, c.expectedNext) << c.name;
    }
}

// Losing more lives doesn't restart a wait that is already running. The first loss sets the next
// life to Now + 20 minutes, so at Now + 13 there are 7 left, and with three lives missing the last
// one needs 7 + 20 + 20 = 47.
TEST(Lives, TheFirstLostLifeStartsTheClock) {
    Lives lives(5);
    lives.Lose(1, Now);
    lives.Lose(2, Now + 2 * Minute);
    EXPECT_EQ(lives.TimeTillNext(Now + 13 * Minute), 7 * Minute);
    EXPECT_EQ(lives.TimeTillFull(Now + 13 * Minute), 47 * Minute);
    // Asks a copy, because the steps below go back to Now + 13 and must find the lives as they
    // were then.
    EXPECT_EQ(Lives(lives).TimeTillNext(Now + 21 * Minute), 19 * Minute) << "one has come back";
    // More are lost than there are, and the count stops at 0. The next life is still due at Now +
    // 20 minutes.
    lives.Lose(9, Now + 13 * Minute);
    EXPECT_EQ(lives.GetRealValue(), 0);
    // Lives that have returned are counted before the loss is taken: 20, 40 and 60 minutes have
    // passed, so 0 + 3 - 1 = 2. The other order would lose nothing from 0 and end at 3.
    lives.Lose(1, Now + 61 * Minute); // three have come back meanwhile
    EXPECT_EQ(lives.GetRealValue(), 2);
}

// The real and the displayed value are limited separately: 4 + 3 stops at 5, and so does the
// display after 10 more. The reduction is passed with its sign, so -2 turns 5 into 3.
TEST(DisplayInt, StaysWithinItsLimits) {
    DisplayInt counter(4, 5);
    counter.AddReal(3);
    EXPECT_EQ(counter.GetRealValue(), 5);
    counter.AddDisplay(10);
    EXPECT_EQ(counter.GetDisplayValue(), 5);
    counter.ReduceValues(-2);
    EXPECT_EQ(counter.GetRealValue(), 3);
    DisplayInt rich(DisplayInt::NoMaximum - 1);
    rich.AddRealAndDisplay(100);
    EXPECT_EQ(rich.GetRealValue(), DisplayInt::NoMaximum);
}

TEST(Rewards, EachKindGoesWhereItBelongs) {
    PlayerRecords player;
    TitleData title;
    title.ItemCatalog = SomeCatalog();
    // A reward's meaning depends on its kind. For a repair the amount is the step, so "Roof" gets
    // step 2 and not two steps. An upgrade given twice is kept once. The coins go to the real
    // value while the displayed one stays at 0.
    Rules::AddRewards(player, title,
                      {{ResourceType::Currency, "CN", 50},
                       {ResourceType::Item, "booster_2", 2},
                       {ResourceType::Item, "booster_3", 2}, // which isn't given any more
                       {ResourceType::Upgrade, "u1"},
                       {ResourceType::Upgrade, "u1"},
                       {ResourceType::Fix, "Roof", 2},
                       {ResourceType::Animation, "anim"}},
                      Now, false);
    EXPECT_EQ(player.Coins.GetRealValue(), 50);
    EXPECT_EQ(player.Coins.GetDisplayValue(), 0);
    EXPECT_EQ(player.BoosterAmount, (std::array<int, 3>{0, 2, 0}));
    // An empty TitleData has an empty catalogue, and then the check for items that are no longer
    // given must not apply, or the player would lose the reward.
    Rules::AddReward(player, {}, {ResourceType::Item, "booster_3", 2}, Now, false);
    EXPECT_EQ(player.BoosterAmount[2], 2) << "without a catalogue nobody knows better";
    EXPECT_EQ(player.UnlockedUpgrades, std::vector<std::string>{"u1"});
    EXPECT_EQ(player.WorldState.FixGroupStates.At("Roof"), std::vector<int>{2});
}

TEST(Rewards, ABundleGivesAllItHolds) {
    PlayerRecords player;
    player.Lives = Lives(1);
    player.Buffs.UnlimitedLives = Now + 10 * Minute;
    TitleData title;
    title.ItemCatalog = SomeCatalog();
    // Bundles are opened down to their single items. The two hours of unlimited lives are added to
    // the 10 minutes still left, giving 130, and the 2 "LI" raise the lives from 1 to 3.
    Rules::Claims claims =
        Rules::AddCatalogItem(player, title.ItemCatalog, *title.ItemCatalog.Find("big"), Now);
    EXPECT_EQ(player.BoosterAmount[1], 2);
    EXPECT_EQ(player.PowerAmount[2], 1); // in no catalogue, owned all the same
    EXPECT_EQ(player.Coins.GetRealValue(), 500);
    EXPECT_EQ(player.Lives.GetRealValue(), 3);
    EXPECT_EQ(player.Buffs.UnlimitedLives, Now + 130 * Minute);
    // The pass and the bank are handed back to the caller as claims, in the order in which the
    // bundle lists them.
    ASSERT_EQ(claims.size(), 2u);
    EXPECT_EQ(claims[0]->ItemId, "pass");
    EXPECT_EQ(claims[1]->ItemId, "bank");
}

// As the store has kept it, whatever the catalogue says by now.
TEST(Rewards, APurchaseBringsWhatWasSold) {
    const ItemCatalog then = SomeCatalog();
    // Here "small" has lost its contents. If this catalogue were asked first, the first case would
    // bring 1 item instead of 3.
    const ItemCatalog now = {{{.ItemId = "small"}, {.ItemId = "lives_1h"}}};
    struct Case {
        const char* name;
        const char* item;
        Json goods;
        std::size_t brings; // items, with those inside
    };
    // Each item counts once, however often it is held: "big" brings itself, "small", "booster_2",
    // "lives_1h", "pass" and "bank", which is 6, while "power_3" has no entry to bring. Without
    // usable goods the current catalogue answers, where "small" is a single item.
    for (const Case& c : {
             Case{"with all that was in it", "small", ToJson(then.GoodsOf("small")), 3},
             Case{"it isn't sold any more", "big", ToJson(then.GoodsOf("big")), 6},
             Case{"an older store", "small", {}, 1},
             Case{"a damaged list", "small", Json::Object{{"Catalog", "?"}}, 1},
             Case{"nobody could claim it", "bank", ToJson(then.GoodsOf("bank")), 0},
         })
        EXPECT_EQ(now.AsSold(c.item, c.goods).Catalog.size(), c.brings) << c.name;
}

TEST(Rewards, CostsAreTakenOfEachKind) {
    PlayerRecords player;
    player.Coins = DisplayInt(2000);
    player.BoosterAmount = {0, 5, 0};
    player.PowerAmount = {3, 0, 3};
    player.StarPassState.Progress = 12;
    player.Buffs.UnlimitedLives = Now;
    TitleData title;
    title.ItemCatalog = SomeCatalog();
    // Coins fall by 100 for the first cost and by 2 * 500 for two of "big", so 2000 becomes 900.
    // The price of 300 for "power_1" isn't charged, since the item itself is the cost. An unknown
    // item and an upgrade take nothing.
    Rules::LowerCostItems(player, title,
                          {{ResourceType::Currency, "CN", 100},
                           {ResourceType::Collectable, "Star", 2},
                           {ResourceType::Item, "small"},
                           {ResourceType::Item, "power_1", 2},
                           {ResourceType::Item, "big", 2},
                           {ResourceType::Item, "unknown"},
                           {ResourceType::Upgrade, "u1"}});
    EXPECT_EQ(player.Coins.GetRealValue(), 900);
    EXPECT_EQ(player.StarPassState.Progress, 10);
    // Only the direct "small" took a "booster_2". The ones inside "big" aren't opened when costs
    // are taken, unlike when a bundle is given.
    EXPECT_EQ(player.BoosterAmount[1], 4) << "a bundle's bundles are ids like any other";
    EXPECT_EQ(player.PowerAmount, (std::array<int, 3>{1, 0, 1}));
    // Time of unlimited lives isn't taken back, although "small" contains an hour of it.
    EXPECT_EQ(player.Buffs.UnlimitedLives, Now);
}

// Both ends belong to the period: an offer that starts at 50 begins at 50, and one that ends at 50
// can still begin then but not at 51. A limit that isn't given holds nobody back. Level and
// chapter are separate, so level 99 doesn't help in chapter 1.
TEST(SpecialOffer, BeginsForWhoeverIsFarEnough) {
    struct Case {
        const char* offer;
        int level, chapter;
        std::int64_t now;
        bool begins;
    };
    for (const Case& c : {
             Case{"{}", 1, 1, 50, true},
             Case{R"({"Rules": {"MinLevel": 9}})", 8, 3, 50, false},
             Case{R"({"Rules": {"MinLevel": 9}})", 9, 1, 50, true},
             Case{R"({"Rules": {"MinChapter": 2}})", 99, 1, 50, false},
             Case{R"({"Rules": {"MinChapter": 2}})", 1, 2, 50, true},
             Case{R"({"StartTime": 50})", 9, 2, 49, false},
             Case{R"({"StartTime": 50})", 9, 2, 50, true},
             Case{R"({"EndTime": 50})", 9, 2, 50, true},
             Case{R"({"EndTime": 50})", 9, 2, 51, false},
         }) {
        const auto offer = FromJson<SpecialOffer>(Json::ParseOrThrow(c.offer));
        EXPECT_EQ(offer.IsValid(c.level, c.chapter, c.now), c.begins) << c.offer << " at " << c.now;
    }
}

// An offer ends at the later of its EndTime and its beginning plus MinimumTime. Begun at 50, a
// minimum of 5 leaves the end at 60, while one of 20 moves it to 70. The end itself no longer
// counts here, so the last active moments are 59 and 69.
TEST(SpecialOffer, LastsLongEnoughToBeBought) {
    struct Case {
        const char* offer;
        std::int64_t last; // after a beginning at 50
    };
    for (const Case& c : {
             Case{R"({"EndTime": 60, "MinimumTime": 5})", 59},
             Case{R"({"EndTime": 60, "MinimumTime": 20})", 69},
             Case{R"({"MinimumTime": 20})", Now}, // it has no end
         }) {
        auto offer = FromJson<SpecialOffer>(Json::ParseOrThrow(c.offer));
        EXPECT_FALSE(offer.IsActive(50)) << c.offer;
        offer.Activate(50);
        EXPECT_TRUE(offer.IsActive(c.last)) << c.offer;
        // Expects the offer to be over one step later, except for the one without an end, which
        // goes on.
        EXPECT_EQ(offer.IsActive(c.last + 1), !offer.EndTime) << c.offer;
    }
}

TEST(Levels, TriesAndBoosters) {
    PlayerRecords player;
    player.BoosterAmount = {2, 2, 2};
    // The time is inclusive: at Now the third booster is still free, at Now + 1 it is not.
    player.Buffs.UnlimitedBooster3 = Now;
    Rules::StartLevel(player, {}, Now);
    Rules::StartLevel(player, {}, Now);
    EXPECT_EQ(player.CurrentLevelTriesWithoutBooster, 2);
    // Any booster in use sets the count of tries without one back to 0, while the count of all
    // tries goes on to 3. The first booster is paid for, the third is lent.
    Rules::StartLevel(player, {true, false, true}, Now);
    EXPECT_EQ(player.BoosterAmount, (std::array<int, 3>{1, 2, 2}));
    EXPECT_EQ(player.CurrentLevelTries, 3);
    EXPECT_EQ(player.CurrentLevelTriesWithoutBooster, 0);
    player.BoosterAmount = {1, 2, 0};
    // The third booster is chosen again, but its free time is over and none is owned. The amount
    // has to stay at 0 instead of becoming -1.
    Rules::StartLevel(player, {true, false, true}, Now + 1);
    EXPECT_EQ(player.BoosterAmount, (std::array<int, 3>{0, 2, 0})) << "nobody owes the one that was lent";
    Rules::StartLevel(player, {}, Now);
    player.SetCurrentLevel(2);
    EXPECT_EQ(player.CurrentLevelTries + player.CurrentLevelTriesWithoutBooster, 0) << "of the next one";
}

TEST(Levels, EachDifficultyBringsItsOwnSettings) {
    using enum Match3::DifficultyLevel;
    Match3::LevelView level;
    level.Difficulties = {{Easy, {{Match3::BlockColor::Red, 1}}, 10, 100},
                          {Hard, {{Match3::BlockColor::Red, 2}}, 20, 200}};
    // Takes the second choice on the same level, so its values must replace those of the first. If
    // they were appended, the first probability would still be 2 after Easy was chosen.
    for (auto [difficulty, number] : {std::pair{Hard, 2}, {Easy, 1}}) {
        ASSERT_TRUE(ChooseDifficulty(level, difficulty));
        EXPECT_EQ(level.Probabilities.at(0).ProbabilityAmount, number);
        EXPECT_EQ(level.ColorBoosterNeeded, 10 * number);
        EXPECT_EQ(level.AutoMatchChance, 100 * number);
    }
    EXPECT_FALSE(ChooseDifficulty(level, Medium));
}

// The difficulty is the index into the list of rewards, and the coins are looked for by their id
// within the entry, so 70 is found behind the "LI". An empty entry, an index past the end and a
// negative one fall back to 50.
TEST(Levels, EachDifficultyPaysItsOwnCoins) {
    Globals globals;
    EXPECT_EQ(globals.LevelCoins(2), 50) << "nobody says how many";
    const std::string text = R"([[{"ResourceType": 1, "ID": "CN", "Amount": 60}],
        [{"ResourceType": 1, "ID": "LI", "Amount": 1}, {"ResourceType": 1, "ID": "CN", "Amount": 70}], [],
        [{"ResourceType": 1, "ID": "CN", "Amount": 80}]])";
    // The rewards may arrive as a string that holds JSON or as the parsed list, and both must give
    // the same coins.
    for (const Json& rewards : {Json(text), Json::ParseOrThrow(text)}) {
        globals.LevelRewards = rewards;
        for (auto [difficulty, coins] : {std::pair(0, 60), {1, 70}, {2, 50}, {3, 80}, {4, 50}, {-1, 50}})
            EXPECT_EQ(globals.LevelCoins(difficulty), coins) << difficulty;
    }
}

TEST(Levels, AWinPaysAndALossCostsALife) {
    PlayerRecords player;
    player.Lives = Lives(5);
    player.CurrentLevelTries = 2;
    player.PiggyBank =
        PiggyBankProgress{.Multiplier = 2, .Milestone1 = 2000, .Milestone2 = 5000, .Progress = 4500};
    struct Loss {
        const char* name;
        bool wereUnlimited;
        std::int64_t unlimitedUntil;
        int livesLeft;
    };
    // A loss is free if lives were unlimited when the level began or still are when it ends. The
    // lives aren't reset between the cases, so the one case that costs a life has to come last.
    for (const Loss& c : {
             Loss{"without end since before the level", true, Now + 1, 5},
             Loss{"until some time in it", true, Now - 1, 5},
             Loss{"bought in the level", false, Now, 5},
             Loss{"bought in it, and over", false, Now - 1, 4},
         }) {
        player.Buffs.UnlimitedLives = c.unlimitedUntil;
        EXPECT_EQ(Rules::LossCostsLife(player, c.wereUnlimited, Now), c.livesLeft < 5) << c.name;
        Rules::FinishLevel(player, {}, {.Won = false, .Coins = 0}, c.wereUnlimited, Now);
        EXPECT_EQ(player.Lives.GetRealValue(), c.livesLeft) << c.name;
    }
    // Finishing with a loss leaves the tries alone; a win sets them to 0.
    EXPECT_EQ(player.CurrentLevelTries, 2);

    // The piggy bank receives the coins times its multiplier: 4500 + 2 * 400 would be 5300, which
    // is cut to the second milestone. Without the multiplier it would stand at 4900.
    Rules::FinishLevel(player, {}, {.Won = true, .Coins = 400}, false, Now);
    EXPECT_EQ(player.CurrentLevel, 2);
    EXPECT_EQ(player.CurrentLevelTries, 0);
    EXPECT_EQ(player.Diamonds.GetRealValue(), 1);
    EXPECT_EQ(player.Coins.GetRealValue(), 400);
    EXPECT_EQ(player.PiggyBank->Progress, 5000);
    EXPECT_EQ(player.PiggyBank->PayOut(), 5000);
    // Paying out empties the bank, so the second call has nothing left.
    EXPECT_EQ(player.PiggyBank->PayOut(), 0);
}

TEST(Levels, AWinLeadsToTheNextEventWhileThereAreLevels) {
    TitleData title;
    title.AmountOfLevels = 3;
    for (LiveOpsEventType type :
         {LiveOpsEventType::Grower, LiveOpsEventType::Stacker, LiveOpsEventType::Shuffle})
        title.Events.Events.push_back(
            {.Id = int(type) + 1, .EventType = type, .EndTime = Now + 1, .Tiers = {{9, {}}}});
    PlayerRecords player;
    player.LeaderBoard = LeaderBoard{.Rewarded = true}; // a memory, which is in nobody's way
    // Each win raises the level and joins one event. The wins lead to levels 2 and 3, which exist,
    // so after them the player is in two events.
    for (std::size_t joined : {1u, 2u}) {
        Rules::FinishLevel(player, title, {.Won = true}, false, Now);
        EXPECT_EQ(player.Match3Events.Events.size(), joined);
    }
    // Clears the events so that the check below sees only what the next win joins. That win leads
    // to level 4 of 3.
    player.Match3Events = {};
    Rules::FinishLevel(player, title, {.Won = true}, false, Now);
    EXPECT_TRUE(player.Match3Events.Events.empty()) << "it was the last level";
}

// Each type reacts differently to the same result. A grower counts wins whatever the number of
// tries, FirstTry only those with one try, and a stacker falls to 0 after a loss. A shuffle stops
// at its single step and reports no tier. A leaderboard gate adds the tiles hit in a won level, so
// 480 + 35 is cut to 500.
TEST(Events, EachTypeCountsItsOwnWay) {
    struct Case {
        const char* name;
        LiveOpsEventType type;
        std::vector<int> tiers;
        int before;
        LevelResult level;
        int tries;
        int after;
        bool completed;
        int reached; // amount of the tier, 0 for none
    };
    using enum LiveOpsEventType;
    const LevelResult won{.Won = true}, lost{};
    for (const Case& c : {
             Case{"grower to a tier", Grower, {3, 6, 10}, 5, won, 4, 6, false, 6},
             Case{"grower to its end", Grower, {3, 6, 10}, 9, won, 4, 10, true, 10},
             Case{"grower between tiers", Grower, {3, 6, 10}, 3, won, 4, 4, false, 0},
             Case{"grower after a loss", Grower, {3, 6, 10}, 5, lost, 4, 5, false, 0},
             Case{"first try", FirstTry, {1, 3}, 0, won, 1, 1, false, 1},
             Case{"second try", FirstTry, {1, 3}, 0, won, 2, 0, false, 0},
             Case{"stacker", Stacker, {1, 3, 5}, 2, won, 1, 3, false, 1},
             Case{"stacker at the top", Stacker, {1, 3, 5}, 5, won, 1, 5, false, 3},
             Case{"stacker after a loss", Stacker, {1, 3, 5}, 5, lost, 1, 0, false, 0},
             Case{"shuffle", Shuffle, {1}, 0, won, 1, 1, false, 0},
             Case{"shuffle at its end", Shuffle, {1}, 1, won, 1, 1, false, 0},
             Case{"shuffle after a loss", Shuffle, {1}, 0, lost, 1, 0, false, 0},
             Case{"gate", Leaderboard, {500}, 480, {true, 0, 35}, 1, 500, false, 0},
             Case{"gate with its last tile", Leaderboard, {500}, 499, {true, 0, 1}, 1, 500, false, 0},
             Case{"gate after a loss", Leaderboard, {500}, 480, {false, 0, 35}, 1, 480, false, 0},
             Case{"gate without a tile", Leaderboard, {500}, 480, won, 1, 480, false, 0},
             Case{"without tiers", Stacker, {}, 2, won, 1, 2, false, 0},
         }) {
        LiveOpsEvents calendar;
        calendar.Events.push_back({.Id = 7, .EventType = c.type, .EndTime = Now});
        for (int amount : c.tiers)
            calendar.Events[0].Tiers.push_back({amount, {}});
        PlayerEvents events;
        // The case that completes the event starts with its dialog already showing, and completion
        // is expected to take it down.
        events.Events.push_back({.Id = 7, .Progress = c.before, .ShowDialog = c.completed});
        // The calendar doesn't know this one, so Link has to report its id.
        events.Events.push_back({.Id = 8});
        EXPECT_EQ(events.Link(calendar), std::vector<int>{8});

        // A win after the end must not count, while one at EndTime itself does, as the next step
        // shows.
        StepEvents(events, c.level, c.tries, Now + 1); // over since a millisecond
        EXPECT_EQ(events.Events[0].Progress, c.before) << c.name;
        OrderedMap<int, EventRewardTier> reached = StepEvents(events, c.level, c.tries, Now);
        EXPECT_EQ(events.Events[0].Progress, c.after) << c.name;
        EXPECT_EQ(events.Events[0].Completed, c.completed) << c.name;
        // Of the cases only the opened gates end at 500, and they are the ones that must invite
        // the player.
        EXPECT_EQ(events.Events[0].ShowDialog, c.after == 500) << c.name;
        // For an event that reached nothing Get returns a default tier, whose amount is 0.
        EXPECT_EQ(reached.Get(7).Amount, c.reached) << c.name;
    }
}

// Designers have changed the tiers while the player was on the way.
TEST(Events, EachTierPaysOnceAlsoWhenItWasPassed) {
    struct Case {
        const char* name;
        std::vector<int> tiers;
        int progress;
        std::optional<int> paid;       // none: of an older game
        std::vector<std::string> wins; // what each brings: the first tier pays 1 coin, the second 2
    };
    // TiersPaid decides what is still owed, not the progress alone. With 19 points, tiers at 1, 7
    // and 12 and one of them paid, the next win pays the second and the third. Without TiersPaid,
    // the tiers already reached count as paid except the last: at 19 the third is still owed, at 8
    // nothing is until 12.
    for (const Case& c : {
             Case{"beyond the last", {1, 7, 12}, 19, 2, {"3", ""}},
             Case{"beyond two", {1, 7, 12}, 19, 1, {"2 3", ""}},
             Case{"at the second", {1, 7, 12}, 7, 1, {"2", "", "", "", "3", ""}},
             Case{"the second was nearer", {1, 9, 12}, 7, 2, {"", "", "", "", "3", ""}},
             Case{"an older game's, beyond the last", {1, 7, 12}, 19, {}, {"3", ""}},
             Case{"an older game's, beyond the second", {1, 7, 12}, 8, {}, {"", "", "", "3", ""}},
         })
        for (LiveOpsEventType type : {LiveOpsEventType::Grower, LiveOpsEventType::FirstTry}) {
            LiveOpsEvents calendar;
            calendar.Events.push_back({.Id = 7, .EventType = type, .EndTime = Now});
            for (int amount : c.tiers)
                calendar.Events[0].Tiers.push_back(
                    {amount,
                     {{ResourceType::Currency, Currency::Coins, int(calendar.Events[0].Tiers.size()) + 1}}});
            PlayerEvents events;
            events.Events.push_back({.Id = 7, .Progress = c.progress, .TiersPaid = c.paid});
            PlayerEvent& event = events.Events[0];
            for (const std::string& win : c.wins) {
                events.Link(calendar); // as each login does
                const auto [amount, total] = event.GetCurrentTierProgress();
                // Progress may lie beyond the last tier, such as 19 of 12, and the bar must still
                // not be more than full.
                EXPECT_LE(amount, total) << c.name;
                std::vector<std::string> paid;
                for (const Resource& reward : StepEvents(events, {.Won = true}, 1, Now).Get(7).Rewards)
                    paid.push_back(ToText(reward.Amount));
                EXPECT_EQ(Join(paid, " "), win) << c.name;
            }
            EXPECT_TRUE(event.Completed) << c.name;
            // Progress beyond the last tier is brought back to it, so 19 ends as 12.
            EXPECT_EQ(event.Progress, c.tiers.back()) << c.name;
        }
}

TEST(Events, WhatAnEventOwesComesAfterItsEnd) {
    LiveOpsEvents calendar;
    calendar.Events.push_back({.Id = 7, .EndTime = Now, .Tiers = {{1, {}}, {7, {}}, {12, {}}}});
    // Of an older game, whose tiers were 1, 8, 20. What is completed has been paid.
    for (auto [progress, isCompleted, tier] : {std::tuple(15, false, 12), {15, true, 0}, {8, false, 0}}) {
        PlayerEvents events;
        events.Events.push_back({.Id = 7, .Completed = isCompleted, .Progress = progress});
        events.Link(calendar);
        // An event with a debt must survive more than one login after its end, because the debt is
        // paid by the next win and not by joining.
        for (int login = 0; login < 2; ++login)
            JoinEvents(events, calendar, 20, Now + 1);
        EXPECT_EQ(StepEvents(events, {.Won = true}, 1, Now + 1).Get(7).Amount, tier);
        // Once the win has settled the debt, the ended event may go.
        JoinEvents(events, calendar, 20, Now + 1);
        EXPECT_TRUE(events.Events.empty());
        // The clock was ahead: the event goes on, and pays none twice.
        JoinEvents(events, calendar, 20, Now - 1);
        EXPECT_EQ(StepEvents(events, {.Won = true}, 1, Now - 1).Count(), 0);
        EXPECT_EQ(events.Events.front().Progress, progress == 15 ? 12 : 9);
    }
}

// The bar is measured from the tier before. At 7 points between tiers 5 and 12 it shows 7 - 5 = 2
// of 12 - 5 = 7. At the last tier it stays full at 7 of 7 instead of starting again.
TEST(Events, ABarShowsTheTierThatIsNext) {
    PlayerEvent event;
    event.LiveOpsEvent.Tiers = {{5, {}}, {12, {}}};
    for (auto [progress, amount, total] : {std::tuple(0, 0, 5), {7, 2, 7}, {12, 7, 7}}) {
        event.Progress = progress;
        EXPECT_EQ(event.GetCurrentTierProgress().Amount, amount) << progress;
        EXPECT_EQ(event.GetCurrentTierProgress().Total, total) << progress;
    }
}

TEST(Events, BeginOneAfterTheOther) {
    using enum LiveOpsEventType;
    auto event = [](int id, LiveOpsEventType type, std::int64_t from, std::int64_t to) {
        return LiveOpsEvent{.Id = id,
                            .EventType = type,
                            .MinLevel = 18,
                            .StartTime = from,
                            .EndTime = to,
                            .Tiers = {{1, {}}}};
    };
    LiveOpsEvents calendar;
    calendar.OnboardingEvent = event(1, Grower, Now + 900, Now + 950);
    // The first event has its own lower level and isn't tied to its dates: its 50 milliseconds run
    // from the moment of joining.
    calendar.OnboardingEvent.MinLevel = 16;
    calendar.Events = {event(2, Grower, Now - 10, Now + 100), event(3, FirstTry, Now - 10, Now + 100),
                       event(4, FirstTry, Now + 101, Now + 200), event(5, Stacker, Now + 40, Now + 200)};
    PlayerEvents events;
    // Plays one login and returns the ids in the order in which the events were joined. Dropping
    // the definitions first proves that linking brings them back, since each event must have its
    // one tier again.
    auto joined = [&](int level, std::int64_t now) {
        for (PlayerEvent& one : events.Events)
            one.LiveOpsEvent = {}; // it isn't kept
        events.Link(calendar);     // as each login does
        JoinEvents(events, calendar, level, now);
        std::string ids;
        for (const PlayerEvent& one : events.Events) {
            ids += ToText(one.Id) + " ";
            EXPECT_EQ(one.NumberOfTiers(), 1) << one.Id;
        }
        return ids;
    };
    EXPECT_EQ(joined(15, Now), "");
    EXPECT_EQ(joined(16, Now), "1 "); // for as long as it lasts, from now on
    EXPECT_EQ(joined(17, Now), "1 ");
    // Event 2 is passed over because event 1 has the same type and still runs, so event 3 comes
    // first.
    EXPECT_EQ(joined(18, Now + 10), "1 3 ");
    EXPECT_EQ(joined(18, Now + 50), "1 3 "); // two are enough
    // Event 1 ended at Now + 50, which frees both a place and its type, and event 2 follows.
    EXPECT_EQ(joined(18, Now + 51), "3 2 ");
    // Events 2 and 3 are over and two places are free, but one login joins just one event. The
    // next takes the other.
    EXPECT_EQ(joined(18, Now + 101), "4 ");
    EXPECT_EQ(joined(18, Now + 101), "4 5 ");
    // Marks event 5, so that the checks below can tell whether its progress survives leaving and
    // coming back.
    events.Events[1].Progress = 1;
    EXPECT_EQ(joined(18, Now + 200), "4 5 ");
    EXPECT_EQ(events.Events[1].Progress, 1);
    EXPECT_EQ(joined(18, Now + 201), "");
    // The clock was ahead: even the first event hasn't been yet, and what was reached is paid only once.
    EXPECT_EQ(joined(18, Now - 5), "1 ");
    EXPECT_EQ(joined(18, Now + 101), "4 ");
    EXPECT_EQ(joined(18, Now + 101), "4 5 ");
    // The event was dropped at Now + 201 and joined again, and its progress came back from the
    // remembered ones.
    EXPECT_EQ(events.FindById(5)->Progress, 1);
    // Going back also drops an event whose start now lies ahead. Event 5 began at Now + 40 and
    // stays, and event 2 is the first in the calendar that fits the free place.
    EXPECT_EQ(joined(18, Now + 50), "5 2 ") << "the fourth hasn't begun";
    EXPECT_TRUE(events.Past.empty()) << "the fifth runs again, and in no other was anything reached";
}

TEST(Events, WhoIsOnALeaderboardJoinsOneMore) {
    TitleData title;
    LiveOpsEvents& calendar = title.Events;
    for (LiveOpsEventType type :
         {LiveOpsEventType::Leaderboard, LiveOpsEventType::FirstTry, LiveOpsEventType::Stacker})
        calendar.Events.push_back(
            {.Id = int(type), .EventType = type, .EndTime = Now + 1, .Tiers = {{1, {}}}});
    PlayerRecords player;
    player.CurrentLevel = 20;
    // A leaderboard that still runs takes one of the two places, so asking twice joins one event.
    // At its EndTime it counts as over, and the second event can be joined.
    for (auto [boardEnds, joined] : {std::pair(Now + 1, 1u), {Now + 1, 1u}, {Now, 2u}}) {
        player.LeaderBoard = LeaderBoard{.EndTime = boardEnds, .Rewarded = true};
        Rules::JoinNextEvent(player, title, Now);
        EXPECT_EQ(player.Match3Events.Events.size(), joined);
    }
    PlayerEvents events;
    // The first call joins without a leaderboard and takes the gate, which stands first in the
    // calendar. The gate and the leaderboard then have to count as one, or the second call would
    // find no place left.
    for (bool isOnLeaderBoard : {false, true}) // its gate counts while it is there
        JoinEvents(events, calendar, 20, Now, isOnLeaderBoard);
    EXPECT_EQ(events.Events.size(), 2u);

    PlayerEvent& gate = *events.Find(LiveOpsEventType::Leaderboard);
    gate.Completed = true;
    gate.ShowDialog = false;
    // Three tiles would be enough for the tier at 1, so only the completed state keeps the dialog
    // away.
    StepEvents(events, {.Won = true, .ColorBoosterTilesHit = 3}, 1, Now);
    EXPECT_FALSE(gate.ShowDialog) << "who is through isn't invited again";
}

// Ten past events are kept, and the oldest leave first from the front: of 13 the ids 1 to 3 go and
// 4 becomes the first. The trimming happens while joining, even with an empty calendar.
TEST(Events, TheLatestOnesAreRemembered) {
    PlayerEvents events;
    for (int id = 1; id <= 13; ++id)
        events.Past.push_back({.Id = id, .Progress = id});
    JoinEvents(events, {}, 20, Now);
    EXPECT_EQ(events.Past.size(), 10u);
    EXPECT_EQ(events.Past.front().Id, 4);
    EXPECT_EQ(events.Past.back().Id, 13);
}

TEST(LeaderBoard, PaysOnceAndLessWhatWasPaidTooEarly) {
    const Resource coins{ResourceType::Currency, Currency::Coins, 100},
        booster{ResourceType::Item, "booster_1", 2}, power{ResourceType::Item, "power_1", 1},
        consolation{ResourceType::Currency, Currency::Coins, 10};
    LeaderBoardRewards rewards;
    // Positions count from 0 and name the set of rewards. A place that isn't listed uses "other",
    // and of that only the first reward is paid: place 7 gets 10 coins and no booster.
    rewards.Positions.Set("0", "first");
    rewards.Rewards.Set("first", {coins, booster, power});
    rewards.Rewards.Set("other", {consolation, booster});
    struct Case {
        const char* name;
        int position;
        Resources paid;
        const char* due;
    };
    // What was paid before is taken off for each resource. A player who got 10 coins and turns out
    // to be first gets 90 more. Whoever was paid 100 too early and is due 10 gets nothing, and
    // nothing is taken back.
    for (const Case& c : {
             Case{"first", 0, {}, "100 CN, 2 booster_1, 1 power_1"},
             Case{"without a cup", 7, {}, "10 CN"},
             Case{"eighth, too early, and then first", 0, {consolation}, "90 CN, 2 booster_1, 1 power_1"},
             Case{"first both times", 0, {coins, booster, power}, ""},
             Case{"first both times, and there is more for it now", 0, {coins, booster}, "1 power_1"},
             Case{"first, too early, and then eighth", 7, {coins, booster}, ""},
         }) {
        LeaderBoard board{.EndTime = Now - 2, .CalculationEndTime = Now, .Paid = c.paid};
        // The player stands second in the list, so the prize has to follow the Position field and
        // not the order of the entries.
        board.Bucket.Players = {{.PlayerId = "somebody", .Position = 1},
                                {.PlayerId = "me", .Position = c.position}};
        auto take = [&](std::int64_t now) {
            std::vector<std::string> due;
            for (const Resource& one : board.TakePrize(rewards, "me", now))
                due.push_back(ToText(one.Amount) + " " + one.ID);
            return Join(due, ", ");
        };
        // The board ended two milliseconds before Now, but nothing is paid until the calculation
        // is over as well.
        EXPECT_EQ(take(Now - 1), "") << c.name;
        EXPECT_EQ(take(Now), c.due) << c.name;
        EXPECT_EQ(take(Now), "") << c.name;
        EXPECT_EQ(board.GetState(Now), LeaderboardState::None) << c.name;
        // Paid still holds what was handed out, so clearing the mark alone must not pay a second
        // time.
        board.Rewarded = false; // it ends once more: the clock was ahead
        EXPECT_EQ(take(Now), "") << c.name;
    }
    // A place without a listed reward takes the first one of "other", so an empty list has to give
    // nothing instead of being read.
    rewards.Rewards.Set("other", {}); // by a slip of designers
    LeaderBoard board{.CalculationEndTime = Now};
    board.Bucket.Players = {{.PlayerId = "me", .Position = 9}};
    EXPECT_EQ(board.TakePrize(rewards, "me", Now), Resources());
}

// The bell rings for who wants in or out, in the rooms and in the friend's.
TEST(GuestBook, SaysWhetherSomebodyWaits) {
    struct Case {
        const char* name;
        std::function<void(GuestBookData& book)> change;
        bool waits, withNew;
    };
    // A room without a StartTime holds a guest who hasn't moved in. One who has wants out once the
    // stay has fully passed, including the exact moment.
    const GuestBookRoomData stays{.StartTime = Now, .Time = 10 * Minute}, comes{.Time = 10 * Minute};
    for (const Case& c : {
             Case{"nobody", [](auto&) {}, false, false},
             Case{"stays", [&](auto& book) { book.Rooms = {stays}; }, false, false},
             Case{"wants in",
                  [&](auto& book) {
                      book.Rooms = {stays, comes};
                  },
                  true, true},
             Case{"is new", [&](auto& book) { book.Rooms = {comes}, book.Rooms[0].IsNewGuest = true; }, false,
                  true},
             Case{"wants out",
                  [&](auto& book) { book.Rooms = {stays}, book.Rooms[0].StartTime -= 10 * Minute; }, true,
                  true},
             Case{"a friend is on the way",
                  [](auto& book) { book.FriendsReservations = {{.PlayerId = "a", .Status = "invited"}}; },
                  false, false},
             Case{"the second has arrived",
                  [](auto& book) {
                      // The one who has arrived stands behind one who is only invited, so the
                      // search can't stop at the first reservation.
                      book.FriendsReservations = {{.PlayerId = "a", .Status = "invited"},
                                                  {.PlayerId = "b", .Status = "arrived"}};
                  },
                  true, true},
             Case{"a friend stays",
                  [](auto& book) {
                      book.FriendsRooms = {{{}, Now, Minute, {}}};
                  },
                  false, false},
             Case{"a friend leaves",
                  [](auto& book) {
                      book.FriendsRooms = {{{}, Now - Minute, Minute, {}}};
                  },
                  true, true},
             Case{"one arrives while another stays",
                  [](auto& book) {
                      // The friend's room is taken, so an arrival has nowhere to go and the bell
                      // stays silent.
                      book.FriendsRooms = {{{}, Now, Minute, {}}};
                      book.FriendsReservations = {{.PlayerId = "b", .Status = "arrived"}};
                  },
                  false, false},
         }) {
        GuestBookData book;
        c.change(book);
        EXPECT_EQ(book.HasAction(Now, false), c.waits) << c.name;
        EXPECT_EQ(book.HasAction(Now, true), c.withNew) << c.name;
    }
}

// With an unlocked level of 1, room 0 can be used and room 1 can't. A guest pays at StartTime plus
// Time and not a millisecond before, and a second checkout finds nobody, so the reward can't be
// taken twice.
TEST(GuestBook, ARoomWaitsForTheNextOneOnceItIsPaid) {
    GuestBookData book;
    book.UnlockedLevel = 1;
    const GuestBookRoomData guest{
        .GuestID = 3, .Time = Minute, .Rewards = {{ResourceType::Currency, "CN", 9}}};
    book.Rooms = {guest, guest};
    EXPECT_FALSE(Rules::CheckInGuest(book, 1, Now)) << "it isn't repaired yet";
    EXPECT_TRUE(Rules::CheckInGuest(book, 0, Now));
    EXPECT_FALSE(Rules::CheckInGuest(book, 0, Now)) << "it is taken";
    EXPECT_FALSE(Rules::CheckOutGuest(book, 0, Now + Minute - 1));
    EXPECT_EQ(Rules::CheckOutGuest(book, 0, Now + Minute), guest.Rewards);
    EXPECT_FALSE(Rules::CheckOutGuest(book, 0, Now + Minute));
    EXPECT_TRUE(book.Rooms[0].Waiting);
}

// The search runs from the last room to the first and skips guests who aren't new or already stay:
// guest 2, then 1. The returned pointer leads into Rooms, so clearing the flag through it is what
// moves the search on.
TEST(GuestBook, AnnouncesWhoHasComeLast) {
    GuestBookData book;
    EXPECT_EQ(book.NewGuest(), nullptr);
    book.Rooms = {{.GuestID = 1, .Time = Minute, .IsNewGuest = true},
                  {.GuestID = 2, .Time = Minute, .IsNewGuest = true},
                  {.GuestID = 3, .StartTime = Now, .Time = Minute, .IsNewGuest = true}, // has a room already
                  {.GuestID = 4, .Time = Minute}};
    for (int guest : {2, 1}) {
        ASSERT_TRUE(book.NewGuest());
        EXPECT_EQ(book.NewGuest()->GuestID, guest);
        book.NewGuest()->IsNewGuest = false;
    }
    EXPECT_EQ(book.NewGuest(), nullptr);

    // Either an open invitation or a reservation is enough to expect a friend.
    EXPECT_FALSE(book.ExpectsFriend());
    book.FriendsPendingInvites.resize(1);
    EXPECT_TRUE(book.ExpectsFriend());
    book.FriendsPendingInvites.clear();
    book.FriendsReservations.resize(1);
    EXPECT_TRUE(book.ExpectsFriend());
}

namespace {

// Two seasons, one after the other, with tiers at 10, 20 and 30 points.
class StarPassTest : public ::testing::Test {
protected:
    StarPassTest() {
        title.Globals.FeatureToggles.Set("StarPass", true);
        title.StarPass.UnlockLevel = 10;
        title.StarPass.WinPoints = {{{"1", 30}, {"2", 20}, {"More", 10}}};
        for (int id : {1, 2}) {
            Season season{.Id = id, .StartTime = Now + (id - 1) * 1000, .EndTime = Now + id * 1000 - 1};
            season.LastJoinDuration = 100;
            season.LastChanceDuration = 5000;
            for (int amount : {10, 20, 30})
                season.Tiers.push_back(
                    {.Amount = amount,
                     .FreeRewards = {{ResourceType::Currency, "CN", amount}},
                     .StarPassRewards = {{ResourceType::Animation, "a" + ToText(amount)}}});
            title.StarPass.Seasons.push_back(season);
        }
        player.CurrentLevel = 10;
        player.CurrentLevelTries = 7;
    }

    std::string Unclaimed() const {
        std::string ids;
        for (const Resource& reward : player.StarPassState.LastSeasonUnclaimedRewards)
            ids += (reward.ID == "CN" ? ToText(reward.Amount) : reward.ID) + " ";
        return ids;
    }

    TitleData title;
    PlayerRecords player;
};

}

TEST_F(StarPassTest, IsJoinedOnceItIsUnlockedAndWhileEnoughIsLeft) {
    player.CurrentLevel = 9;
    EXPECT_EQ(Rules::CurrentSeason(player, title, Now), nullptr);
    player.CurrentLevel = 10;
    // The season ends at Now + 999, so 49 milliseconds are left, less than the 100 a newcomer
    // needs.
    EXPECT_EQ(Rules::CurrentSeason(player, title, Now + 950), nullptr);
    title.AmountOfLevels = 9;
    EXPECT_EQ(Rules::CurrentSeason(player, title, Now), nullptr) << "there are no levels left to win";
    title.AmountOfLevels = 99;
    EXPECT_FALSE(player.StarPassState.ShowSeasonStartDialog);
    player.StarPassState.Past.resize(1);
    player.StarPassState.Past[0].Id = 1;
    EXPECT_NE(Rules::NextSeason(player, title, Now + 950), nullptr) << "who was in it may come back";
    player.StarPassState.Past.clear();
    ASSERT_NE(Rules::CurrentSeason(player, title, Now + 500), nullptr);
    EXPECT_TRUE(player.StarPassState.ShowSeasonStartDialog);
    EXPECT_TRUE(player.StarPassState.StarPass);
    // The eighth try on the level is the first in the season, because the 7 from before joining
    // are taken off.
    ++player.CurrentLevelTries;
    EXPECT_EQ(Rules::TriesInSeason(player), 1);
    player.SetCurrentLevel(11);
    player.CurrentLevelTries = 8;
    EXPECT_EQ(Rules::TriesInSeason(player), 8) << "all of them, in each later level";

    // Switching the feature off hides the season but must not end it, so its id stays with the
    // player.
    title.Globals.FeatureToggles.Clear();
    EXPECT_EQ(Rules::CurrentSeason(player, title, Now + 500), nullptr);
    EXPECT_EQ(player.StarPassState.CurrentSeasonId, 1);
}

// Before somebody has joined it, and after its tiers were taken away.
TEST_F(StarPassTest, ASeasonWithoutTiersIsNone) {
    // A reference into the configuration, so that emptying it changes what CurrentSeason reads.
    std::vector<SeasonTier>& tiers = title.StarPass.Seasons[0].Tiers;
    const std::vector<SeasonTier> announced = std::exchange(tiers, {});
    EXPECT_EQ(Rules::CurrentSeason(player, title, Now), nullptr);
    tiers = announced;
    EXPECT_NE(Rules::CurrentSeason(player, title, Now), nullptr);
    tiers.clear();
    EXPECT_EQ(Rules::CurrentSeason(player, title, Now), nullptr);
}

TEST_F(StarPassTest, PointsDependOnTheTryAndEndWithTheLastTier) {
    // The first argument picks the row of the difficulty and the second the try: 30, 20, then 10
    // from "More" for the third. There is just one row, so difficulty 1 gives 0.
    EXPECT_EQ(title.StarPass.Points(0, 2), 20);
    EXPECT_EQ(title.StarPass.Points(0, 3), 10);
    EXPECT_EQ(title.StarPass.Points(1, 1), 0);
    Rules::AddRewards(player, title, {{ResourceType::Collectable, "Star", 25}}, Now, false);
    EXPECT_EQ(player.StarPassState.Progress, 25);
    // 25 + 25 would be 50, but the count stops at the last tier's 30.
    Rules::AddStars(player, title, 25, Now);
    EXPECT_EQ(player.StarPassState.Progress, 30);
}

TEST_F(StarPassTest, WhatWasReachedInTheOldSeasonIsNotLost) {
    struct Case {
        const char* name;
        bool pass;
        int freeTrialTiers, claimed;
        const char* unclaimed;
        const char* product;
    };
    // 25 points reach the tiers at 10 and 20. The product depends on whether the player held the
    // pass, not on the free trial. A claimed amount of 0 belongs to no tier, so in those cases
    // nothing counts as fetched.
    for (const Case& c : {
             Case{"with the pass", true, 0, 0, "10 a10 20 a20 ", "orvo.season_bundle_4"},
             Case{"first tier fetched", true, 0, 10, "20 a20 ", "orvo.season_bundle_4"},
             Case{"without the pass", false, 0, 0, "10 20 ", "orvo.season_bundle_2"},
             Case{"free trial", false, 1, 0, "10 a10 20 a20 ", "orvo.season_bundle_2"},
         }) {
        player.StarPassState = {};
        player.StarPassState.CurrentSeasonId = 1;
        player.StarPassState.StarPass = c.pass;
        player.StarPassState.Progress = 25;
        player.StarPassState.GetRewardClaimedState(c.claimed) = {true, true};
        title.StarPass.Seasons[0].FreeTrialTiers = c.freeTrialTiers;
        // Season 2 runs at this moment but has too little time left to be joined. The old season
        // must be closed all the same, although no new one takes its place.
        EXPECT_EQ(Rules::CurrentSeason(player, title, Now + 1950), nullptr) << c.name;
        // However often one asks between the seasons.
        Rules::CurrentSeason(player, title, Now + 1950);
        EXPECT_EQ(Unclaimed(), c.unclaimed) << c.name;
        EXPECT_EQ(player.StarPassState.LastChanceProductId, c.product) << c.name;
        // The last chance is counted from the moment the end is noticed, 1950 + 5000, and not from
        // the end of the season, so a player who returns late still has the full time.
        EXPECT_EQ(player.StarPassState.LastChanceEndTime, Now + 6950) << c.name;
        EXPECT_TRUE(player.StarPassState.ShowLastChanceDialog) << c.name;
        Rules::CurrentSeason(player, title, Now + 6951);
        EXPECT_EQ(player.StarPassState.LastChanceEndTime, 0) << c.name;
    }
}

TEST_F(StarPassTest, ARewardIsCollectedOnce) {
    auto collect = [&](int season, int amount, bool isFree) {
        std::string got;
        for (const Resource& reward :
             player.StarPassState.Claim(title.StarPass.Seasons[season - 1], amount, isFree))
            got += reward.ID;
        return got;
    };
    // Progress of 25 covers the tiers at 10 and 20 but not 30. The pass is taken away to check the
    // row that needs it.
    Rules::AddStars(player, title, 25, Now);
    player.StarPassState.StarPass = false;
    title.StarPass.Seasons[0].FreeTrialTiers = 1;
    EXPECT_EQ(collect(1, 10, true), "CN");
    EXPECT_EQ(collect(1, 10, true), "") << "again";
    EXPECT_EQ(collect(1, 10, false), "a10") << "free trial";
    EXPECT_EQ(collect(1, 15, true), "") << "there is no such tier";
    EXPECT_EQ(collect(1, 30, true), "") << "not reached";
    title.StarPass.Seasons[0].FreeTrialTiers = 0;
    EXPECT_EQ(collect(1, 20, false), "") << "without the pass";
    player.StarPassState.StarPass = true;

    Rules::CurrentSeason(player, title, Now + 1500); // it ends while the player's tap is on its way
    EXPECT_EQ(Unclaimed(), "20 a20 ");
    // The claim still names season 1 while season 2 is current. It is then served from the
    // unclaimed rewards, and the entry is removed with it, so a repeat gets nothing.
    EXPECT_EQ(collect(1, 20, false), "a20");
    EXPECT_EQ(collect(1, 20, false), "");
    EXPECT_EQ(collect(2, 10, true), "");
    EXPECT_EQ(Unclaimed(), "20 ");
    // Season 2 ends without anything reached, and that must not wipe what still waits from season
    // 1.
    Rules::CurrentSeason(player, title, Now + 2500); // not fetched before the next one ends, either
    EXPECT_EQ(Unclaimed(), "20 ");
}

TEST_F(StarPassTest, GoesOnWhereItWasAfterAStartWithAWrongClock) {
    Rules::AddStars(player, title, 25, Now);
    const Season& first = title.StarPass.Seasons[0];
    player.StarPassState.Claim(first, 10, true);
    // The clock is ahead and opens season 2. Season 1 is closed as if it were over, with its
    // unfetched rewards put aside.
    const Season* wrong = Rules::CurrentSeason(player, title, Now + 1500);
    EXPECT_EQ(player.StarPassState.Progress, 0);
    // Goes back to the first season. Its progress is restored, and the rewards that were put aside
    // stay there.
    Rules::ResetToNewStarPassSeason(player, title, &first, wrong, Now + 500);
    EXPECT_EQ(player.StarPassState.Progress, 25);
    EXPECT_FALSE(player.StarPassState.ShowSeasonStartDialog) << "nothing begins";
    EXPECT_EQ(player.StarPassState.LastChanceSeasonId, 1) << "nobody has missed anything of the second";
    EXPECT_EQ(Unclaimed(), "a10 20 a20 ");
    // The tier at 20 is reached again, but paying it here as well as from the unclaimed rewards
    // would give it twice.
    EXPECT_TRUE(player.StarPassState.Claim(first, 20, true).empty()) << "it waits already";
    Rules::AddStars(player, title, 5, Now + 500);
    // The tier at 30 wasn't reached when the season was left, so it was not put aside and can be
    // claimed normally.
    EXPECT_FALSE(player.StarPassState.Claim(first, 30, true).empty());
}

TEST_F(StarPassTest, WhatWasPaidForAtTheLastChanceWaits) {
    CatalogItem bundle{.ItemId = "bundle", .CustomData = ItemCustomData{.type = "seasonbundle"}};
    // Coins in the pass row aren't offered at the last chance. Of the three tiers only "a10" and
    // "a30" remain for sale, which is the 2 expected below.
    title.StarPass.Seasons[0].Tiers[1].StarPassRewards = {{ResourceType::Currency, "CN", 5}}; // nobody's loss
    Rules::CurrentSeason(player, title, Now);
    Rules::CurrentSeason(player, title, Now + 1950);
    EXPECT_TRUE(player.StarPassState.HasLastChance(Now + 6950));
    Rules::CurrentSeason(player, title, Now + 6951); // over, but the payment comes now
    EXPECT_FALSE(player.StarPassState.HasLastChance(Now + 6951));
    // The payment arrives one millisecond after the offer ended. What was on sale has to be still
    // known then, or the player would have paid for nothing.
    Rules::AddCatalogItem(player, {}, bundle, Now + 6951);
    Rules::CurrentSeason(player, title, Now + 6952);
    // Extends season 2 to Now + 10999, so that it can be joined at Now + 7000 and left at Now +
    // 20000. Its own offer must wait, because the paid one hasn't been handed out; replacing it
    // would put 3 items on sale.
    title.StarPass.Seasons[1].EndTime += 9000;
    Rules::CurrentSeason(player, title, Now + 7000);
    Rules::CurrentSeason(player, title, Now + 20000); // a season later there is more to be sold
    EXPECT_TRUE(player.StarPassState.LastChanceBought);
    EXPECT_EQ(player.StarPassState.LastChanceSaleItems.size(), 2u);
    player.StarPassState.EndLastChance();
    EXPECT_FALSE(player.StarPassState.LastChanceBought);
}

TEST_F(StarPassTest, WhatWasBoughtInTimeOutlivesItsOffer) {
    Rules::CurrentSeason(player, title, Now);
    Rules::CurrentSeason(player, title, Now + 1950);
    // The last millisecond in which the offer runs. The cleanup one later must spare what is
    // bought.
    Rules::AddCatalogItem(player, {}, {.CustomData = ItemCustomData{.type = "seasonbundle"}}, Now + 6950);
    Rules::CurrentSeason(player, title, Now + 6951);
    EXPECT_TRUE(player.StarPassState.LastChanceBought);
}

TEST_F(StarPassTest, AnOfferThatStillRunsOutlivesASeasonInWhichNothingWasMissed) {
    Rules::CurrentSeason(player, title, Now);
    Rules::CurrentSeason(player, title, Now + 1500);
    const std::string product = player.StarPassState.LastChanceProductId;
    // 30 points reach the last tier, so nothing of season 2 is missed and its end has nothing to
    // sell. The offer from season 1 must then stay with its id, product and dialog.
    Rules::AddStars(player, title, 30, Now + 1500);
    Rules::CurrentSeason(player, title, Now + 2500);
    EXPECT_TRUE(player.StarPassState.HasLastChance(Now + 6500));
    EXPECT_TRUE(player.StarPassState.ShowLastChanceDialog);
    EXPECT_EQ(player.StarPassState.LastChanceSeasonId, 1);
    EXPECT_EQ(player.StarPassState.LastChanceProductId, product);
}

// The given maximum of 8 applies only while the player has the pass in a season; otherwise it is
// 5. When the season ends, lives above 5 are cut, even if no new season is joined.
TEST_F(StarPassTest, ThePassAllowsMoreLives) {
    EXPECT_EQ(Rules::MaximumLives(player.StarPassState, title, 8), 5);
    Rules::CurrentSeason(player, title, Now);
    EXPECT_EQ(Rules::MaximumLives(player.StarPassState, title, 8), 8);
    player.Lives.Refill(8);
    Rules::CurrentSeason(player, title, Now + 1950);
    EXPECT_EQ(player.Lives.GetRealValue(), 5) << "it is over";
}

TEST_F(StarPassTest, EachSeasonBeginsAtNothing) {
    // The copy keeps the start of season 2 and ends 1000 later. At Now + 1499 both run and the
    // earlier one in the list is expected; at Now + 2499 only the third is left.
    title.StarPass.Seasons.push_back(title.StarPass.Seasons[1]);
    title.StarPass.Seasons[2].Id = 3;
    title.StarPass.Seasons[2].EndTime += 1000;
    for (const Season& season : title.StarPass.Seasons) {
        const std::int64_t now = season.EndTime - 500;
        EXPECT_EQ(Rules::CurrentSeason(player, title, now), &season);
        EXPECT_EQ(player.StarPassState.Progress, 0) << season.Id;
        Rules::AddStars(player, title, 25, now);
        // The tier at 10 can be claimed in each season, so neither progress nor claims may carry
        // over from the one before.
        EXPECT_FALSE(player.StarPassState.Claim(season, 10, true).empty()) << season.Id;
    }
}

TEST_F(StarPassTest, TheNextRewardIsTheFirstThatIsStillToBeReached) {
    // A tier at 0 would count as reached from the start, yet with no points it is still the next
    // one. Elsewhere a reached tier is passed, so 20 leads to index 2, and beyond the end the last
    // index stays.
    title.StarPass.Seasons[0].Tiers[0].Amount = 0;
    for (auto [progress, index] : {std::pair(0, 0), {5, 1}, {20, 2}, {30, 2}, {99, 2}})
        EXPECT_EQ(title.StarPass.Seasons[0].GetNextRewardIndex(progress), index) << progress;
}

// Its lock leads to the ladder.
TEST_F(StarPassTest, ALookMayBeWonInEitherRow) {
    Season& season = title.StarPass.Seasons[0];
    season.Tiers[1].FreeRewards.push_back({ResourceType::Upgrade, "bench"});
    season.Tiers[2].StarPassRewards.push_back({ResourceType::Upgrade, "lamp"});
    // "a10" is among the rewards but as an animation, so the kind has to match as well as the id.
    for (auto [look, isWon] : {std::pair("bench", true), {"lamp", true}, {"a10", false}, {"sign", false}})
        EXPECT_EQ(season.HasUpgradeUnlock(look), isWon) << look;
}

// A new step moves its group to the end, so "Sign" stands behind "Gate" after its second step. A
// repeated step is refused and must not move its group either.
TEST(WorldState, TheLatestRepairStandsLast) {
    WorldState world;
    for (auto [group, step] : {std::pair("Sign", 0), {"Gate", 0}, {"Sign", 1}})
        EXPECT_TRUE(world.AddFixStep(group, step));
    EXPECT_FALSE(world.AddFixStep("Gate", 0)) << "again";
    EXPECT_EQ(std::prev(world.FixGroupStates.end())->first, "Sign");
    EXPECT_EQ(world.FixGroupStates.At("Sign"), (std::vector<int>{0, 1}));
}

TEST(WorldState, DecorationsAreBoughtOnceAndTakenOver) {
    WorldState world;
    world.OwnShownChoice("Door"); // shows nothing yet
    EXPECT_TRUE(world.OwnedUpgradeGroups.Get("Door").empty());
    // Sets the shown choice directly, without a purchase, as a state that lacks a record of
    // ownership. OwnShownChoice then adds 1 to the owned ones.
    world.UpgradeGroupStates.Set("Door", 1);
    world.OwnShownChoice("Door");
    world.PurchaseUpgradeChoice("Door", 2);
    // Choice 2 is shown and already owned since its purchase, so it must not be listed a second
    // time.
    world.OwnShownChoice("Door");
    EXPECT_EQ(world.OwnedUpgradeGroups.At("Door"), (std::vector<int>{1, 2}));

    // Both the shown choice and the owned ones move to the new name. A group that doesn't exist is
    // refused and leaves no entry with a choice behind.
    EXPECT_TRUE(world.RenameUpgradeChoice("Door", "Gate"));
    EXPECT_EQ(world.UpgradeChoice("Gate"), 2);
    EXPECT_EQ(world.OwnedUpgradeGroups.At("Gate"), (std::vector<int>{1, 2}));
    EXPECT_FALSE(world.RenameUpgradeChoice("Nowhere", "Fence"));
    EXPECT_EQ(world.UpgradeChoice("Fence"), 0);
}
