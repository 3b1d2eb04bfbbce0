#include "tests/backend/BackendFixture.h"

using namespace ORVO;

using Calls = BackendTest;

TEST_F(Calls, AWonLevelPaysAndLeadsOn) {
    PlayLevel(false);
    EXPECT_EQ(Stored().Lives.GetRealValue(), 4);
    EXPECT_EQ(Stored().CurrentLevelTries, 1);
    Json answer = PlayLevel(true, 80, R"({"booster_double_tap_last_level": 1})");
    EXPECT_EQ(answer.Dump(), "{}"); // the game has done it all already

    Restart();
    LogIn();
    PlayerRecords player = Stored();
    EXPECT_EQ(player.CurrentLevel, 2);
    EXPECT_EQ(player.CurrentLevelName, "level_0002");
    EXPECT_EQ(player.CurrentLevelTries, 0);
    EXPECT_EQ(player.BoosterDoubleTapLastLevel, 1);
    EXPECT_EQ(player.Coins.GetRealValue(), 1080);
    EXPECT_EQ(player.Diamonds.GetRealValue(), 1);
}

TEST_F(Calls, ThereIsAlwaysANextLevel) {
    struct Case {
        const char* number;
        const char* id;
    };
    for (const Case& c :
         {Case{"0", "level_0001"}, Case{"-5", "level_0001"}, Case{"3", "level_0003"}, Case{"4", "level_0003"},
          Case{"6", "level_0003"}, Case{"2147483647", "level_0003"}}) {
        std::string arguments = std::string(R"({"level": )") + c.number + "}";
        for (const char* function : {"Level-LoadLevel", "Level-LoadStartLevel"})
            EXPECT_EQ(Call(function, arguments.c_str())["LoadedLevel"]["Id"].AsText(), c.id) << c.number;
    }
}

TEST_F(Calls, LivesAreFreeWhenTheyWereAtTheStart) {
    {
        Database database(folder / "data/backend.db");
        database.Run("INSERT OR REPLACE INTO records VALUES (?, 'Buffs', ?)", player,
                     R"({"UnlimitedLives": )" + ToText(Clock::Utc() + 5000) + "}");
    }
    Call("Level-LoadLevel", R"({"level": 1})");
    Clock::Advance(60);
    const char* lost = R"({"level": 1, "won": false, "coins_gained": 0, "color_booster_tiles_hit": 0,
                           "spicy_level": 0, "booster_double_tap_last_level": 0})";
    Call("Level-LevelPlayed", lost);
    EXPECT_EQ(Stored().Lives.GetRealValue(), 5);
    PlayLevel(false);
    EXPECT_EQ(Stored().Lives.GetRealValue(), 4);
}

TEST_F(Calls, PricesAreTheCatalogues) {
    Call("Catalog-PurchaseItem", R"({"item_id": "booster_1_bundle", "price": 900})");
    EXPECT_EQ(Stored().BoosterAmount[0], 3);
    EXPECT_EQ(Stored().Coins.GetRealValue(), 100);
    PlayLevel(false, 0, R"({"used_booster_1": true})");
    EXPECT_EQ(Stored().BoosterAmount[0], 2);

    // What can't be covered is taken as far as it goes, and the player plays on.
    struct Case {
        const char* function;
        const char* parameters;
        const char* drift;
    };
    for (const Case& c : {
             Case{"Catalog-PurchaseItem", R"({"item_id": "power_1_bundle", "price": 1})",
                  "\"power_1_bundle\" costs 900, not 1\ndrift: Catalog-PurchaseItem: power_1_bundle costs "
                  "900 CN, "
                  "there are 100"},
             Case{"Catalog-PurchaseItem", R"({"item_id": "power_1", "price": 0})",
                  "\"power_1\" isn't sold for coins"},
             Case{"Catalog-UsePower", R"({"item_id": "power_2"})", "no power_2 left"},
             Case{"StarPass-PurchasedStarPass", "{}", "no star pass was bought"},
             Case{"PiggyBank-Purchased", "{}", "no piggy bank was bought"},
             Case{"StoryBook-CloseTask", R"({"task_id": 1, "chapter_id": "Chapter 1"})",
                  "task Chapter 1 1 can't be closed"},
             Case{"StoryBook-StartChapter", R"({"chapter_id": "Chapter 2"})",
                  "the story is in \"Chapter 1\", not in \"Chapter 2\""},
         }) {
        Call(c.function, c.parameters);
        EXPECT_EQ(TakeLog(), std::string("drift: ") + c.function + ": " + c.drift + "\n");
    }
    EXPECT_EQ(Stored().Coins.GetRealValue(), 0);
    EXPECT_EQ(Stored().PowerAmount, (std::array<int, 3>{3, 0, 0}));
}

TEST_F(Calls, ARepeatedCallIsBookedOnce) {
    Json parameters =
        Json::ParseOrThrow(R"({"item_id": "booster_1_bundle", "price": 900, "req_attempt": 1})");
    std::int64_t request = Clock::Utc();
    Json first = Execute("Catalog-PurchaseItem", parameters, request);
    parameters["req_attempt"] = 2;
    Restart();
    LogIn();
    EXPECT_EQ(Execute("Catalog-PurchaseItem", parameters, request), first);
    EXPECT_EQ(Stored().Coins.GetRealValue(), 100);
}

TEST_F(Calls, AFailedCallChangesNothing) {
    // The second update can't be read, so the first one doesn't count either.
    Json answer = Execute("World-UpdateQueue", Json::ParseOrThrow(R"({"queue": [
        {"Function": "World-AddFixStep", "Parameters": {"name": "Roof", "step": 1}},
        {"Function": "World-AddFixStep", "Parameters": {"name": "Roof", "step": "two"}}]})"));
    EXPECT_EQ(answer["Error"]["Message"].AsText(), "step is a text in place of a whole number");
    EXPECT_EQ(Execute("No-Such", {})["Error"]["Error"].AsText(), "FunctionNotFound");
    EXPECT_TRUE(Stored().WorldState.FixGroupStates.Empty());
    TakeLog();
}

TEST_F(Calls, TroubleOnDemand) {
    backend->FailNext("Player-PlayerAddTutorialTag", {.Code = 1123});
    backend->FailNext("Player-PlayerAddTutorialTag", {.ExecutionError = "InternalServerError"});
    backend->FailNext("Player-PlayerAddTutorialTag", {.Delay = 3, .Lost = true});
    backend->FailNext("Login", {.Code = 500});
    Json arguments = Json::ParseOrThrow(
        R"({"FunctionName": "Player-PlayerAddTutorialTag", "FunctionParameter": {"tag": "shuffle"}})");
    auto call = [&] { return backend->Call(Endpoint::ExecuteFunction, arguments, ticket); };
    EXPECT_EQ(call().Error->Code, 1123);
    EXPECT_EQ(call().Result["Error"]["Error"].AsText(), "InternalServerError");
    EXPECT_FALSE(Stored().HasSeenTutorial("shuffle"));
    CallReply lost = call();
    EXPECT_TRUE(lost.Lost);
    EXPECT_EQ(lost.Delay, 3);
    EXPECT_TRUE(Stored().HasSeenTutorial("shuffle"));
    EXPECT_FALSE(call().Lost);
    EXPECT_EQ(backend->DirectFunctions()(LoginRequest()).Status, 503);
    EXPECT_EQ(backend->DirectFunctions()(LoginRequest()).Status, 200);
}

TEST_F(Calls, ANewPowerUpComesWithSomeToTry) {
    for (int i = 0; i < 2; ++i)
        Call("Player-PlayerAddTutorialTag", R"({"tag": "power_2_unlocked"})");
    EXPECT_EQ(Stored().PowerAmount[1], 3);
    EXPECT_EQ(Stored().TutorialTags.size(), 1u);
}

TEST_F(Calls, AnAdvertDoublesAWonLevelOnce) {
    PlayLevel(true, 70);
    Json placement = backend->Call(Endpoint::GetAdPlacements, {}, ticket).Result["AdPlacements"].Items()[0];
    for (int i = 0; i < 2; ++i)
        EXPECT_FALSE(backend->Call(Endpoint::RewardAdActivity, placement, ticket).Error);
    EXPECT_EQ(Stored().Coins.GetRealValue(), 1140);
    EXPECT_NE(TakeLog().find("drift: /Client/RewardAdActivity"), std::string::npos);
}

TEST_F(Calls, TheWorldIsKeptAsItWasMade) {
    Call("World-SaveSeasonAndTime", R"({"season": 1, "time": 1})");
    Call("World-SetObjectState", R"({"name": "Well", "state": true})");
    Call("World-SetObjectState", R"({"name": "Bush", "state": false})");
    Call("World-RemoveObjectState", R"({"name": "Well"})");
    Call("World-RemoveCharacter", R"({"character": "Tom"})");
    Call("World-UpdateQueue", R"({"queue": [
        {"Function": "World-AddFixStep", "Parameters": {"name": "Roof", "step": 2}},
        {"Function": "World-AddFixStep", "Parameters": {"name": "Roof", "step": 0}},
        {"Function": "World-AddFixStep", "Parameters": {"name": "Roof", "step": 2}},
        {"Function": "World-AddCharacter", "Parameters": {"character": "Finch"}},
        {"Function": "World-SetUpgradeChoice", "Parameters": {"name": "Bench", "choice": 0, "unlock_id": "oak"}}]})");
    Call("World-PurchaseUpgradeChoice", R"({"name": "Bench", "choice": 1})");
    Call("World-RenameUpgradeChoice", R"({"oldName": "Bench", "newName": "Swing"})");
    EXPECT_EQ(
        ToJson(Stored().WorldState).Dump(),
        R"({"CurrentEnvironmentSeason":1,"CurrentEnvironmentTime":1,"WorldObjectStates":{"Bush":false},)"
        R"("FixGroupStates":{"Roof":[2,0]},"UpgradeGroupStates":{"Bench":1,"Swing":1},)"
        R"("WorldCharacters":["Edda","Finch"],"OwnedUpgradeGroups":{"Bench":[0,1],"Swing":[0,1]}})");
    EXPECT_EQ(Stored().Coins.GetRealValue(), 750);
    EXPECT_EQ(Stored().UnlockedUpgrades, std::vector<std::string>{"oak"});
}

TEST_F(Calls, TheStoryRunsThroughItsChapters) {
    int guestRooms = 0;
    for (const char* chapter : {"Chapter 1", "Chapter 2", "Chapter 3"}) {
        bool finished = false;
        while (!finished) {
            PlayerRecords before = Stored();
            int next = 1; // before the first report the game knows of the first task by itself
            for (const auto& [id, task] : before.Story.StoryTaskProgress)
                if (before.Story.CurrentChapter == chapter &&
                    (task.State == StoryTaskState::Active || task.State == StoryTaskState::Waiting))
                    next = id;
            while (Stored().Diamonds.GetRealValue() < 3)
                PlayLevel(true);
            Json parameters;
            parameters["chapter_id"] = chapter;
            parameters["task_id"] = next;
            Json answer = Execute("StoryBook-FinishTask", parameters)["FunctionResult"];
            if (Json* book = answer.Find("GuestbookState")) {
                EXPECT_GT((*book)["UnlockedLevel"].AsInt(), guestRooms);
                guestRooms = (*book)["UnlockedLevel"].AsInt();
            }
            StoryTaskProgress task = Stored().Story.StoryTaskProgress.At(next);
            if (task.State == StoryTaskState::Waiting && next % 2) {
                parameters["paid_price"] = Story::SpeedUpPrice(task, Clock::Utc());
                Execute("StoryBook-SpeedUpTask", parameters);
            } else if (task.State == StoryTaskState::Waiting)
                Clock::Advance(task.CompleteTimeInMinutes * 60 - 0.5); // our clock may be a little late
            else if (task.State == StoryTaskState::Finished)
                Execute("StoryBook-CloseTask", parameters);
            finished = Stored().Story.CurrentChapterFinished;
            ASSERT_EQ(TakeLog(), "") << chapter << " " << next;
        }
        EXPECT_TRUE(Stored().Story.CurrentChapterRewarded);
    }
    EXPECT_EQ(guestRooms, 0); // no task opens the guest book before the game has one
    EXPECT_GT(Stored().Buffs.UnlimitedLives, 0);
    EXPECT_EQ(Stored().PowerAmount[0], 1);
}
