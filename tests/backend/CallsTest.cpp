/*
 * Drives the backend through its calls the way a game would, then compares what it stored, what it
 * answered and what it logged. A test prepares state by earlier calls, by writing a record
 * straight into the database or by changing asset files, moves the clock where time matters, and
 * runs the call in question. Results are read back from the stored records. The log is part of the
 * contract: a call that doesn't fit the player's state still runs but leaves a drift line, and
 * reading the log empties it, so each check sees just what came since the last one. The tests
 * share the fixture's backend, login ticket, folder and clock.
 */
#include "tests/backend/BackendFixture.h"

#include "base/ReadFile.h"
#include "player/calls/FriendCalls.h"
#include "player/calls/GuestCalls.h"
#include "player/calls/PlayerCalls.h"
#include "player/calls/StoryCalls.h"
#include "player/calls/WorldCalls.h"

#include <fstream>
#include <set>

using namespace ORVO;

class CallsTest : public BackendTest {
protected:
    // Writes a record as JSON text past the backend, so a test can start from a state that would
    // take many calls to reach. OR REPLACE lets a test store the same record again, as the loops
    // below do.
    void Store(const std::string& name, const Json& record) {
        Database(folder / "data/backend.db")
            .Run("INSERT OR REPLACE INTO records VALUES (?, ?, ?)", player, name, record.Dump());
    }
};

// A call that can be sent like any other but has a name the backend doesn't know, for the
// FunctionNotFound case.
struct Unknown : Calls::WithoutFields {
    static constexpr const char* Name = "No-Such";
};

// The loss costs a life and counts as a try; the win sets the tries back to 0 and moves on to
// level 2.
TEST_F(CallsTest, AWonLevelPaysAndLeadsOn) {
    const int lives = Stored().Lives.GetRealValue(), coins = Coins();
    PlayLevel(false);
    EXPECT_EQ(Stored().Lives.GetRealValue(), lives - 1);
    EXPECT_EQ(Stored().CurrentLevelTries, 1);
    Json answer = PlayLevel({.BoosterDoubleTapLastLevel = 1, .Won = true, .CoinsGained = 80});
    EXPECT_EQ(answer.Dump(), "{}"); // the game has done it all already

    // The checks below come after a restart, so they hold only if the progress was written to disk
    // and not just kept in memory.
    Restart();
    LogIn();
    PlayerRecords player = Stored();
    EXPECT_EQ(player.CurrentLevel, 2);
    EXPECT_EQ(player.CurrentLevelName, "level_0002");
    EXPECT_EQ(player.CurrentLevelTries, 0);
    EXPECT_EQ(player.BoosterDoubleTapLastLevel, 1);
    // The coins were counted before the lost level, so a difference of exactly 80 also shows that
    // losing pays nothing.
    EXPECT_EQ(player.Coins.GetRealValue(), coins + 80);
    EXPECT_EQ(player.Diamonds.GetRealValue(), 1);
}

TEST_F(CallsTest, ThereIsAlwaysANextLevel) {
    // Numbers below 1 lead to the first level, numbers past the last to the last one. 2147483647
    // is the largest int, where adding one would overflow. Only the first element names its type;
    // the braces after it convert to that pair.
    for (auto [number, id] : {std::pair(0, "level_0001"),
                              {-5, "level_0001"},
                              {3, "level_0003"},
                              {4, "level_0003"},
                              {6, "level_0003"},
                              {2147483647, "level_0003"}})
        for (const Json& answer : {Run(Calls::LoadLevel{number}), Run(Calls::LoadStartLevel{number})})
            EXPECT_EQ(FromJson<Calls::LoadLevel::Answer>(answer).LoadedLevel.At("Id").AsText(), id) << number;
}

TEST_F(CallsTest, LivesAreFreeWhenTheyWereAtTheStart) {
    // Clock::Utc() counts milliseconds and Clock::Advance() takes seconds: the buff has 5 seconds
    // left when the level is loaded and is long over when it is reported, 60 seconds later. What
    // counts is the moment of loading, so the buff must be stored before LoadLevel.
    Store(RecordNames::Buffs, ToJson(Buffs{.UnlimitedLives = Clock::Utc() + 5000}));
    Run(Calls::LoadLevel{1});
    const int lives = Stored().Lives.GetRealValue();
    Clock::Advance(60);
    Run(Calls::LevelPlayed{.Level = 1});
    EXPECT_EQ(Stored().Lives.GetRealValue(), lives);
    // This level is both loaded and lost after the buff ran out, so it costs a life again.
    PlayLevel(false);
    EXPECT_EQ(Stored().Lives.GetRealValue(), lives - 1);
    EXPECT_EQ(TakeLog(), "");
    // The player is still on level 1, having won nothing, so a report for level 7 is noted in the
    // log.
    Run(Calls::LevelPlayed{.Level = 7});
    EXPECT_NE(TakeLog().find("level 7 in place of 1"), std::string::npos) << "the game has lost its way";
}

TEST_F(CallsTest, PricesAreTheCatalogues) {
    const int price = PriceOf("booster_1_bundle"), amount = AmountIn("booster_1_bundle", "booster_1");
    HaveCoins(price);
    const int left = Coins() - price;
    Run(Calls::PurchaseItem{"booster_1_bundle", price});
    EXPECT_EQ(Stored().BoosterAmount[0], amount);
    EXPECT_EQ(Coins(), left);
    PlayLevel({.UsedBoosters = {true}});
    EXPECT_EQ(Stored().BoosterAmount[0], amount - 1);

    // What can't be covered is neither paid nor handed out, and the player plays on.
    auto expectDrift = [&](const auto& call, const std::string& drift) {
        // Compares the whole log, not a part of it, so a second, unexpected drift fails the test
        // as well.
        Run(call);
        EXPECT_EQ(TakeLog(), std::string("drift: ") + call.Name + ": " + drift + "\n");
    };
    // The first call below drifts twice, for the wrong price and for too few coins. This is the
    // break and prefix between the two lines; expectDrift adds only the first prefix and the last
    // line end.
    std::string again = std::string("\ndrift: ") + Calls::PurchaseItem::Name + ": ";
    const std::string dear = "extra_moves_tier_7";
    expectDrift(Calls::PurchaseItem{dear, 1},
                Format("\"{0}\" costs {1}, not 1{2}{0} costs {1} CN, there are {3}", dear, PriceOf(dear),
                       again, left));
    expectDrift(Calls::PurchaseItem{"power_1", 0}, "\"power_1\" isn't sold for coins");
    expectDrift(Calls::UsePower{"power_2"}, "no power_2 left");
    expectDrift(Calls::PurchasedStarPass(), "no star pass was bought");
    expectDrift(Calls::PurchasedPiggyBank(), "no piggy bank was bought");
    expectDrift(Calls::CloseTask{{1, "Chapter 1"}}, "task Chapter 1 1 can't be closed");
    expectDrift(Calls::StartChapter{"Chapter 2"}, "the story is in \"Chapter 1\", not in \"Chapter 2\"");
    expectDrift(Calls::SetUpgradeChoice{"Frog", 0, "anim_fountain"}, "\"anim_fountain\" has not been won");
    // None of the refused calls may have left a trace: the coins are those after the one real
    // purchase, and no power or look was added.
    EXPECT_EQ(Coins(), left);
    EXPECT_EQ(Stored().PowerAmount, (std::array<int, 3>{0, 0, 0}));
    EXPECT_TRUE(Stored().UnlockedUpgrades.empty());
}

// It may have waited for hours without a connection.
TEST_F(CallsTest, ALateReportCountsFromWhenThePlayerActed) {
    const int lives = Stored().Lives.GetRealValue();
    Run(Calls::LoadLevel{1});
    // One second after the last request, while the report itself arrives three hours later. The
    // next life is due 20 minutes after this moment, not after the arrival, so it is already
    // overdue when the report is booked.
    const std::int64_t acted = lastRequest + 1000;
    Clock::Advance(3 * 3600);
    Execute(Calls::LevelPlayed{.Level = 1}, acted);
    EXPECT_EQ(Stored().Lives.NextLifeTime, acted + 20 * 60000);
    // Any further call would do here: it comes after the life was due, and the count is back to
    // what it was before the loss.
    Run(Calls::PostponeSocialConnect());
    EXPECT_EQ(Stored().Lives.GetRealValue(), lives) << "the lost life has come back since";
}

TEST_F(CallsTest, LivesComeBackWhenDesignersWantThemTo) {
    // The text has to be read before the stream below is opened, as opening it empties the file.
    const std::string globals = folder / "assets/data/title/Globals.json", text = ReadFile(globals);
    const std::string minutes = "\"LifeRechargeTime\": \"";
    // The searched text ends with the value, so the closing quote stays in place. The stream is a
    // temporary and is flushed and closed at the end of this statement, before the restart reads
    // the settings.
    std::ofstream(globals) << Replace(text, minutes + Shipped().Globals.LifeRechargeTime, minutes + "7");
    Restart();
    LogIn();
    PlayLevel(false);
    EXPECT_NEAR(double(Stored().Lives.NextLifeTime), double(Clock::Utc() + 7 * 60000), 1000);
}

// Also when the clock was put back since the calls before it.
TEST_F(CallsTest, ARepeatedCallIsBookedOnce) {
    // Twenty calls are booked at the present time before the clock goes back an hour, so the
    // purchase gets a lower number than the calls before it.
    for (int i = 0; i < 20; ++i)
        Run(Calls::AddTutorialTag{"tag " + ToText(i)});
    Clock::MakeVirtual(Clock::Utc() - 3600000);
    Calls::PurchaseItem purchase{"booster_1_bundle", PriceOf("booster_1_bundle")};
    HaveCoins(purchase.Price);
    const int left = Coins() - purchase.Price;
    // Taken once and used for both attempts: the number is what ties the second to the first.
    std::int64_t request = Clock::Utc();
    Json first = ToJson(Execute(purchase, request));
    Restart();
    LogIn();
    // The last argument marks a second attempt. It gets the first answer again and pays nothing,
    // even though the backend was restarted in between, so the answer must have been stored.
    EXPECT_EQ(ToJson(Execute(purchase, request, 2)), first);
    EXPECT_EQ(Coins(), left);
}

// Numbers are times: with a clock that was put back they come again.
TEST_F(CallsTest, AnotherCallUnderAnOldNumberIsBooked) {
    Calls::PurchaseItem purchase{"booster_1_bundle", PriceOf("booster_1_bundle")};
    // Enough for the two purchases in the loop and the one after the restart.
    HaveCoins(3 * purchase.Price);
    const int coins = Coins();
    // A minute ahead, which is about where the clock stands after the Advance below.
    const std::int64_t request = Clock::Utc() + 60000;
    LoginData();
    Clock::Advance(60);
    // Both go out as first attempts, so the shared number doesn't make the second a repetition:
    // the price is paid twice.
    for (int bought : {1, 2}) { // in the same millisecond
        Execute(purchase, request);
        EXPECT_EQ(Coins(), coins - bought * purchase.Price);
    }
    // Two minutes back, so the number used above lies in the future again. In contrast to
    // ARepeatedCallIsBookedOnce, LoginData() comes before the second attempt, and the purchase is
    // booked as a new one, the third.
    Clock::MakeVirtual(Clock::Utc() - 120000);
    Restart();
    LogIn();
    LoginData();
    Execute(purchase, request, 2); // the first attempt got lost
    EXPECT_EQ(Coins(), coins - 3 * purchase.Price);
}

TEST_F(CallsTest, AFailedCallChangesNothing) {
    // The second update can't be read, so the first one doesn't count either.
    Calls::UpdateWorld update{
        {{Calls::AddFixStep::Name, ToJson(Calls::AddFixStep{"Roof", 1})}, {Calls::AddFixStep::Name, "two"}}};
    // The second entry has a text where the fields of the call belong.
    EXPECT_EQ(Execute(update).Error->Error, "InvalidArguments");
    update.Queue = {{"No-Such", {}}};
    EXPECT_EQ(Execute(update).Error->Message, "\"No-Such\" can't be queued");
    // The right side is built first, so the queued copy still holds the queue from above. The
    // message names the outer update and not "No-Such": it is refused by its name, without looking
    // inside.
    update.Queue = {{Calls::UpdateWorld::Name, ToJson(update)}};
    EXPECT_EQ(Execute(update).Error->Message, "\"World-UpdateQueue\" can't be queued");
    // Drops what the failures above have logged, so that the comparison below sees one line only.
    TakeLog();
    EXPECT_EQ(Execute(Unknown()).Error->Error, "FunctionNotFound");
    EXPECT_EQ(TakeLog(), "No-Such failed: There is no function of this name\n");
    // The first entry of the first update was valid on its own, so an empty state shows that a
    // queue counts as a whole or not at all.
    EXPECT_TRUE(Stored().WorldState.FixGroupStates.Empty());
}

TEST_F(CallsTest, TroubleOnDemand) {
    // Failures for one name are used up in the order they were set, one per call. The one for
    // Login waits untouched by the calls in between until the login requests at the end.
    backend->FailNext(Calls::AddTutorialTag::Name, {.Code = 1123});
    backend->FailNext(Calls::AddTutorialTag::Name, {.ExecutionError = "InternalServerError"});
    backend->FailNext(Calls::AddTutorialTag::Name, {.Delay = 3, .Lost = true});
    backend->FailNext(Calls::Login::Name, {.Code = 500});
    auto call = [&] {
        return backend->Call(Endpoint::ExecuteFunction, RunFunction(Calls::AddTutorialTag{"shuffle"}, 0),
                             ticket);
    };
    EXPECT_EQ(call().Error->Code, 1123);
    // This failure lies inside the result while the call itself came through, unlike the one
    // before, which is an error of the reply.
    EXPECT_EQ(FromJson<Calls::ExecuteFunction::Answer>(call().Result).Error->Error, "InternalServerError");
    EXPECT_FALSE(Stored().HasSeenTutorial("shuffle"));
    // Lost concerns the answer, not the work: the tag is stored although the game never hears of
    // it. That is the case repeated attempts exist for.
    CallReply lost = call();
    EXPECT_TRUE(lost.Lost);
    EXPECT_EQ(lost.Delay, 3);
    EXPECT_TRUE(Stored().HasSeenTutorial("shuffle"));
    EXPECT_FALSE(call().Lost);
    backend->FailNext("", {.Code = 1123});
    EXPECT_TRUE(call().Error) << "whichever comes next";
    EXPECT_FALSE(call().Error);
    // Only functions tell of a failure inside: the answer of any other call would look like a success.
    backend->FailNext(Endpoint::RewardAdActivity, {.ExecutionError = "InternalServerError"});
    EXPECT_TRUE(backend->Call(Endpoint::RewardAdActivity, Json::EmptyObject(), ticket).Error);
    EXPECT_EQ(backend->DirectFunctions()(LoginRequest()).Status, 503);
    EXPECT_EQ(backend->DirectFunctions()(LoginRequest()).Status, 200);
}

TEST_F(CallsTest, ANewPowerUpComesWithSomeToTry) {
    for (int i = 0; i < 2; ++i)
        Run(Calls::AddTutorialTag{"power_2_unlocked"});
    // The tag was sent twice but brings three only once; index 1 belongs to power_2.
    EXPECT_EQ(Stored().PowerAmount[1], 3);
    EXPECT_EQ(Stored().TutorialTags.size(), 1u);
}

TEST_F(CallsTest, AnAdvertDoublesAWonLevelOnce) {
    const int before = Coins();
    PlayLevel(true, 70);
    auto offered =
        FromJson<Calls::GetAdPlacements::Answer>(backend->Call(Endpoint::GetAdPlacements, {}, ticket).Result);
    Calls::RewardAdActivity watched{offered.AdPlacements.at(0).PlacementId, offered.AdPlacements[0].RewardId};
    Json first;
    for (int i = 0; i < 2; ++i) { // the answer may have got lost
        CallReply reply = backend->Call(watched.Name, ToJson(watched), ticket);
        EXPECT_FALSE(reply.Error);
        // Round one stores the result and compares it with itself; round two compares the new
        // result with the stored one.
        EXPECT_EQ(i ? first : first = reply.Result, reply.Result);
    }
    // 70 for the level and 70 for the advert, with the repeated call adding nothing.
    EXPECT_EQ(Coins(), before + 140);
    PlayLevel(true, 50);
    backend->Call(watched.Name, ToJson(watched), ticket);
    // The same placement and reward pay again once another level is won: 140 + 50 for the level +
    // 50 for the advert.
    EXPECT_EQ(Coins(), before + 240);
}

TEST_F(CallsTest, ALevelPaysNoMoreThanThereIsInIt) {
    const int before = Coins(), most = Shipped().Globals.LevelCoins(0) + 10 * 22;
    // The first amount is cut down to the most a level can pay, the second pays nothing, so both
    // wins together bring just that most once.
    for (int coins : {2147483647, -5}) {
        PlayLevel(true, coins);
        EXPECT_NE(TakeLog().find("can't pay " + ToText(coins) + " coins"), std::string::npos);
    }
    EXPECT_EQ(Coins(), before + most);
}

TEST_F(CallsTest, AHardLevelBringsMore) {
    AddLevels(20);
    // Each win leads on by one, so the loop plays levels 15, 16 and 17. The file name below is
    // built with two fixed zeros and fits only numbers of two digits.
    Store(RecordNames::Progress, Json::Object{{"CurrentLevel", 15}});
    LoginData();
    for (int difficulty : {0, 1, 2}) {
        std::ofstream(folder.Path() + Format("/assets/levels/level_00{0}.json", Stored().CurrentLevel))
            << Replace(ReadFile("tests/backend/levels/level_0003.json"), "\"Difficulty\": 0",
                       Format("\"Difficulty\": {0}", difficulty));
        const int coins = Coins(), stars = Stored().StarPassState.Progress;
        // Far more than a level holds, so the coins booked are the limit itself, which depends on
        // the difficulty.
        PlayLevel(true, 100000);
        EXPECT_NE(TakeLog(), "") << "that is more than it can pay";
        EXPECT_EQ(Coins() - coins, Shipped().Globals.LevelCoins(difficulty) + 10 * 22);
        EXPECT_EQ(Stored().StarPassState.Progress - stars, Shipped().StarPass.Points(difficulty, 1));
    }
}

TEST_F(CallsTest, TheWorldIsKeptAsItWasMade) {
    // Wraps a call the way the queue of UpdateWorld wants it: its name and its fields as JSON.
    auto held = [](const auto& call) { return Calls::UpdateWorld::Update{call.Name, ToJson(call)}; };
    const UpgradeGroupSettings& prices = Shipped().UpgradeGroupSettings;
    const int price = prices.GetPriceForTier(prices.GetPriceTierForUpgradeGroupChoice("Bench", 1));
    HaveCoins(price);
    const int before = Coins();
    Run(Calls::SaveSeasonAndTime{EnvironmentSeason::Stormy, EnvironmentTime::Night});
    Run(Calls::SetObjectState{"Well", true});
    Run(Calls::SetObjectState{"Bush", false});
    Run(Calls::RemoveObjectState{"Well"});
    Run(Calls::RemoveCharacter{{"Tom"}});
    // Step 2 comes twice and is kept once, and the steps stay in the order they arrived, hence
    // [2,0] below.
    Run(Calls::UpdateWorld{{held(Calls::AddFixStep{"Roof", 2}), held(Calls::AddFixStep{"Roof", 0}),
                            held(Calls::AddFixStep{"Roof", 2}), held(Calls::AddCharacter{"Finch"}),
                            held(Calls::SetUpgradeChoice{"Bench", 0, "oak"})}});
    Run(Calls::PurchaseUpgradeChoice{"Bench", 1});
    // The new name takes over the choice and what is owned, while the entries under the old name
    // stay, so both show up below.
    Run(Calls::RenameUpgradeChoice{"Bench", "Swing"});
    EXPECT_EQ(
        ToJson(Stored().WorldState).Dump(),
        R"({"CurrentEnvironmentSeason":1,"CurrentEnvironmentTime":1,"WorldObjectStates":{"Bush":false},)"
        R"("FixGroupStates":{"Roof":[2,0]},"UpgradeGroupStates":{"Bench":1,"Swing":1},)"
        R"("WorldCharacters":["Edda","Finch"],"OwnedUpgradeGroups":{"Bench":[0,1],"Swing":[0,1]}})");
    EXPECT_EQ(Coins(), before - price);
    EXPECT_EQ(Stored().UnlockedUpgrades, std::vector<std::string>{"oak"});
}

// The clock of a game may be wrong, and its report late.
TEST_F(CallsTest, AGuestStaysAsLongAsItSays) {
    const std::int64_t now = Clock::Utc();
    // A start a day off in either direction is replaced by about the backend's own time. Taken as
    // told, the first would end the one-hour stay at once and the second would stretch it by a
    // day.
    for (std::int64_t told : {now - 24 * 3600000, now + 24 * 3600000}) {
        const GuestBookData book = {.UnlockedLevel = 1, .Rooms = {{.GuestID = 1, .Time = 3600000}}};
        Store(RecordNames::GuestbookState, ToJson(book));
        Run(Calls::CheckGuests{.CheckIns = {{0}}, .StartTimes = {{told}}});
        EXPECT_NEAR(double(Stored().GuestBook.Rooms[0].StartTime), double(now), 60000);
    }
}

// Some guests stay for hours, and there are more of them than faces.
TEST_F(CallsTest, NobodyStaysInTwoRooms) {
    const GuestBookData house = {.UnlockedLevel = GuestRooms,
                                 .Rooms = std::vector<GuestBookRoomData>(GuestRooms)};
    Store(RecordNames::GuestbookState, ToJson(house));
    for (int level = 0; level < 40; ++level) {
        PlayLevel(true);
        const std::vector<GuestBookRoomData> rooms = Stored().GuestBook.Rooms;
        std::set<int> faces;
        std::vector<int> taken, arrived, ready;
        for (int i = 0; i < int(rooms.size()); ++i)
            if (rooms[i].HasGuest()) {
                taken.push_back(i);
                // Compares faces, not guest numbers, because different guests can share a face.
                // Three taken rooms with the faces 1, 2 and 1 give a set of two, and the check
                // below fails.
                faces.insert(FaceOf(rooms[i].GuestID));
                if (rooms[i].WantsIn())
                    arrived.push_back(i);
                else if (rooms[i].WantsOut(Clock::Utc()))
                    ready.push_back(i);
            }
        EXPECT_EQ(faces.size(), taken.size()) << "after level " << level + 1;
        // Guests whose time is up leave and new ones move in, by the index of their room. Only ten
        // minutes pass per level, so longer stays overlap with the guests who come later.
        Run(Calls::CheckGuests{.CheckOuts = ready, .CheckIns = arrived});
        Clock::Advance(600);
    }
}

// There is one room for friends: who finds it taken isn't announced yet.
TEST_F(CallsTest, AFriendIsAnnouncedWhenThereIsRoom) {
    GuestBookData book = {.UnlockedLevel = 1,
                          .FriendsReservations = {{.PlayerId = "guest-2", .Status = "arrived"}}};
    auto isAnnounced = [&] {
        // The book is captured by reference and stored anew each time, so the change made to it
        // between the two checks takes effect.
        Store(RecordNames::GuestbookState, ToJson(book));
        return Run(Calls::PullInboxNotifications())
            .At("GuestBookNotifications")
            .At("CanCheckInFriend")
            .AsBool();
    };
    EXPECT_TRUE(isAnnounced());
    book.FriendsRooms = {{{.PlayerId = "guest-3"}, Clock::Utc(), 60000, {}}};
    EXPECT_FALSE(isAnnounced());
}

// The scene that brings a look may tell of it before the reward is told.
TEST_F(CallsTest, ASceneBringsOnlyWhatIsWon) {
    const Resources look = {{ResourceType::Animation, "anim_fountain", 1}};
    Season season;
    // There is no break, so the last season with this look in its second tier is kept. This needs
    // at least two tiers in each season.
    for (const Season& each : Shipped().StarPass.Seasons)
        if (each.Tiers[1].StarPassRewards == look)
            season = each; // the last of them runs, or is still to come
    ASSERT_GT(season.EndTime, Clock::Utc());
    const int stars = season.Tiers[1].Amount;
    struct Case {
        const char* Name;
        StarPassState State;
        bool IsWon;
    };
    for (const Case& c : {
             Case{"reached", {.CurrentSeasonId = season.Id, .Progress = stars, .StarPass = true}, true},
             Case{"nearly", {.CurrentSeasonId = season.Id, .Progress = stars - 1, .StarPass = true}, false},
             Case{"without the pass", {.CurrentSeasonId = season.Id, .Progress = stars}, false},
             Case{"left over", {.LastSeasonUnclaimedRewards = look}, true},
             Case{"bought late",
                  {.LastChanceSaleItems = {{.Resources = look}}, .LastChanceBought = true},
                  true},
             Case{"for sale", {.LastChanceSaleItems = {{.Resources = look}}}, false},
         }) {
        // Both records are written afresh for each case, so that nothing won in one case helps the
        // next.
        Store(RecordNames::StarPassState, ToJson(c.State));
        Store(RecordNames::UpgradeCatalog, Json::EmptyList());
        Run(Calls::SetUpgradeChoice{"Frog", 0, look.front().ID});
        // An empty log means the look was accepted; one that isn't won leaves a drift.
        EXPECT_EQ(TakeLog().empty(), c.IsWon) << c.Name;
    }
}

// Two devices of one player may both have meant it.
TEST_F(CallsTest, WhatDoesNotWaitCostsNothingToSpeedUp) {
    const int coins = Coins();
    // The task isn't waiting, so the ten coins the game names are not taken.
    Run(Calls::SpeedUpTask{{1, "Chapter 1"}, 10});
    EXPECT_EQ(Coins(), coins);
    EXPECT_NE(TakeLog().find("speeding up Chapter 1 1: it doesn't wait"), std::string::npos);
}

// It falls by the minute, and the player has seen it a moment ago.
TEST_F(CallsTest, SpeedingUpCostsWhatThePlayerHasSeen) {
    StoryProgress story{.CurrentChapter = "Chapter 1"};
    // Half of the 60 minutes are left, so half of the 600 coins are due: 300, falling by 10 a
    // minute.
    story.StoryTaskProgress[5] = {.State = StoryTaskState::Waiting,
                                  .CompleteTime = Clock::Utc() + 30 * 60000,
                                  .CompleteTimeInMinutes = 60,
                                  .CoinsToSpeedup = 600};
    // A price one minute off, 310 or 290, is taken as the player saw it. At 280 or 0 the gap is
    // too wide, so the backend's 300 is charged and the difference logged.
    for (auto [seen, paid] : {std::pair{300, 300}, {310, 310}, {290, 290}, {280, 300}, {0, 300}}) {
        Store(RecordNames::StoryProgress, ToJson(story));
        HaveCoins(300);
        const int coins = Coins();
        Run(Calls::SpeedUpTask{{5, "Chapter 1"}, seen});
        EXPECT_EQ(coins - Coins(), paid);
        EXPECT_EQ(TakeLog(), seen == paid ? ""
                                          : Format("drift: {0}: speeding up Chapter 1 5 costs 300, not {1}\n",
                                                   Calls::SpeedUpTask::Name, seen));
    }
}

// The player has seen it done.
TEST_F(CallsTest, ATaskThatWasNotOpenIsFinishedAllTheSame) {
    Run(Calls::FinishTask{{3, "Chapter 1"}});
    // The task is moved on in spite of the drift; refusing it would leave the game and the backend
    // at different points of the story.
    EXPECT_NE(Stored().Story.StoryTaskProgress.At(3).State, StoryTaskState::Locked);
    EXPECT_NE(TakeLog().find("task Chapter 1 3 wasn't open"), std::string::npos);
}

TEST_F(CallsTest, TheStoryRunsThroughItsChapters) {
    int guestRooms = 0;
    for (const char* chapter : {"Chapter 1", "Chapter 2", "Chapter 3", "Chapter 4"}) {
        bool finished = false;
        while (!finished) {
            PlayerRecords before = Stored();
            int next = 1; // before the first report the game knows of the first task by itself
            // Until the first report of a new chapter the records still name the old one, so its
            // tasks must not be picked and next stays 1.
            for (const auto& [id, task] : before.Story.StoryTaskProgress)
                if (before.Story.CurrentChapter == chapter &&
                    (task.State == StoryTaskState::Active || task.State == StoryTaskState::Waiting))
                    next = id;
            // Won levels bring the diamonds. Without enough of them finishing a task would drift,
            // and the log has to stay empty here.
            while (Stored().Diamonds.GetRealValue() < 4)
                PlayLevel(true);
            Json answer = Run(Calls::FinishTask{{next, chapter}});
            // The guest book comes along only with some answers; when it does, there must be more
            // rooms than before.
            if (const Json* book = answer.Find(RecordNames::GuestbookState)) {
                int rooms = FromJson<GuestBookData>(*book).UnlockedLevel;
                EXPECT_GT(rooms, guestRooms);
                guestRooms = rooms;
            }
            StoryTaskProgress task = Stored().Story.StoryTaskProgress.At(next);
            // Tasks with an odd number are sped up and those with an even one waited out, so both
            // ways are covered. A task still waiting after that is picked again in the next round.
            if (task.State == StoryTaskState::Waiting && next % 2) {
                Run(Calls::SpeedUpTask{{next, chapter}, Story::SpeedUpPrice(task, Clock::Utc())});
                EXPECT_LT(Stored().Story.StoryTaskProgress.At(next).CompleteTime, Clock::Utc() - 24 * 3600000)
                    << "it would wait again when the clock is put back";
            } else if (task.State == StoryTaskState::Waiting)
                Clock::Advance(task.CompleteTimeInMinutes * 60 - 0.5); // our clock may be a little late
            else if (task.State == StoryTaskState::Finished)
                Run(Calls::CloseTask{{next, chapter}});
            finished = Stored().Story.CurrentChapterFinished;
            // An ASSERT and not an EXPECT: after a drift the chapter might never finish, and the
            // loop would not end.
            ASSERT_EQ(TakeLog(), "") << chapter << " " << next;
        }
        EXPECT_TRUE(Stored().Story.CurrentChapterRewarded);
    }
    EXPECT_EQ(guestRooms, GuestRooms);
    // UnlimitedLives is a point in time, so anything above 0 shows that the story has handed out
    // the buff at some point.
    EXPECT_GT(Stored().Buffs.UnlimitedLives, 0);
    EXPECT_EQ(Stored().PowerAmount[0], 1);
}
