#include "session/GameValues.h"

#include "base/Text.h"
#include "platform/Files.h"
#include "platform/Localisation.h"
#include "player/title/Catalog.h"
#include "tests/Content.h"
#include "tests/platform/EngineTest.h"

using namespace ORVO;

using GameValuesTest = EngineTest;

TEST_F(GameValuesTest, ItemsHaveAFaceAndAName) {
    const GameValues& values = GameValues::Instance();
    for (const char* id : {"booster_1", "booster_3", "power_2", "power_3_bundle"}) {
        std::optional<ItemResources> item = values.GetItemResources(id);
        ASSERT_TRUE(item) << id;
        EXPECT_TRUE(item->LargeDialogImage) << id;
        EXPECT_TRUE(Localisation::Has(item->Name)) << id;
    }
    EXPECT_TRUE(Localisation::Has(values.GetItemResources("power_2")->UnlockDescription))
        << "once it is there";
    EXPECT_FALSE(values.GetItemResources("skill_1_tier_0"));

    CatalogItem borrows{.ItemId = "sale", .CustomData = ItemCustomData{.resource_override = "booster_1"}};
    EXPECT_EQ(values.GetItemResources(borrows)->ItemId, "booster_1");
}

TEST_F(GameValuesTest, TheShippedValuesAreSound) {
    const GameValues& values = GameValues::Instance();
    ExpectSound("", values.Problems);
    const std::string file = Assets::Read("data/values.txt");
    auto expect = [&](bool sound, const std::string& line, const std::string& problem) {
        if (!sound)
            ExpectSound("data", {Format("values.txt:{0}: {1}", LineOf(file, line), problem)});
    };
    for (int slot = 0; slot < 3; ++slot) {
        expect(values.PowerUnlockLevels[slot] > 0, "tools", "levels begin with 1");
        expect(values.BoosterUnlockLevels[slot] > 0, "boosters", "levels begin with 1");
    }
    for (const std::string type : {"lives_refilled", "timed_task_completed"}) // the game sends these
        expect(values.GetNotificationType(type), "notification", "there is no notification " + type);
    const Json globals = Json::ParseOrThrow(Assets::Read("data/title/Globals.json"));
    for (const FeatureMusic& music : values.FeatureMusics)
        expect(globals.At("FeatureToggles").Find(music.ToggleKey), "theme " + music.ToggleKey,
               Format("title/Globals.json has no feature \"{0}\"", music.ToggleKey));
}

TEST_F(GameValuesTest, MistakesAreNamedByLineAndChangeNothing) {
    struct Case {
        const char *Text, *Problem;
    };
    for (const Case& c : {
             Case{"blocks 5 2 20", ""},
             Case{"blocks 5 0 5", ""}, // always as fast
             Case{"theme Party music/story-merry 1\ntheme Fair music/story-merry 1\nblocks 5 2 20", ""},
             Case{"\nblocks fast", "data/values.txt:2: \"fast\" is no number"},
             Case{"blocks 4 2.5", "data/values.txt:1: needs 3 numbers here"},
             Case{"blocks 0 2.5 15", "data/values.txt:1: they would never arrive"},
             Case{"blocks 1e99 2 20", "data/values.txt:1: \"1e99\" is no number"},
             Case{"match 0", "data/values.txt:1: takes some time"},
             Case{"lessons 1", "data/values.txt:1: there are 2 of them"},
             Case{"tools 6 27", "data/values.txt:1: there are 3 of them"},
             Case{"tools 6 27 3x", "data/values.txt:1: \"3x\" is not a whole number"},
             Case{"finale soon", "data/values.txt:1: \"soon\" is not a whole number"},
             Case{"leans 0 0, 0.5 1, 0.2 0",
                  "data/values.txt:1: \"0.2 0\" comes before the point in front of it"},
             Case{"notification tea\n    colour red",
                  "data/values.txt:1: \"colour\" means nothing for a notification"},
             Case{"notification tea\n    title TEA/TIME",
                  "data/values.txt:1: there are no words \"TEA/TIME\""},
             Case{"notification tea\n    title LEVEL/MOVES\n    text TEA/TEXT",
                  "data/values.txt:1: there are no words \"TEA/TEXT\""},
             Case{"theme Party music/none 1", "data/values.txt:1: there is no music \"music/none\""},
             Case{"theme Party music/none 1 2",
                  "data/values.txt:1: needs a feature, its music and how loud that is"},
             Case{"blokcs 4 2.5 15", "data/values.txt:1: \"blokcs\" means nothing here"},
             Case{"help 5\nhelp 7", "data/values.txt:2: \"help\" is there twice"},
         }) {
        GameValues values(c.Text);
        EXPECT_EQ(Join(values.Problems, "\n"), c.Problem);
        EXPECT_EQ(values.BlockStartFallSpeed, *c.Problem ? 4 : 5) << c.Text;
    }
    const GameValues all(
        "tools 1 2 3\nboosters 4 5 6\nlessons 7 8\nfinale 9\nfireflies 10\nbook 11\nconnect 12\n"
        "bank 13\nhelp 14\nmatch 15\nhint 16\nleans 0 17, 1 18");
    std::string read;
    for (const auto& levels : {all.PowerUnlockLevels, all.BoosterUnlockLevels})
        for (int level : levels)
            read += ToText(level) + " ";
    for (double value :
         {double(all.LessonLevels[0]), double(all.LessonLevels[1]), double(all.FirstFinaleLevel),
          double(all.FirstColorBarLevel), double(all.LastOpenBookLevel), double(all.FirstConnectLevel),
          double(all.LastBankWelcomeLevel), double(all.LastHelpedLevel), double(all.MatchWaitTime),
          double(all.HintAnimationTime), double(all.HintMoveCurve.At(0)), double(all.HintMoveCurve.At(1))})
        read += ToText(value) + " ";
    EXPECT_EQ(read, "1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 ");
    const GameValues fast("bubbles 12 6 40");
    EXPECT_EQ(fast.BubbleMaxFallSpeed, 40);
    EXPECT_EQ(fast.BlockMaxFallSpeed, 15) << "pieces fall as before";
    const GameValues themes("theme Party music/story-merry 1\ntheme Fair music/story-merry 0.5");
    ASSERT_EQ(themes.FeatureMusics.size(), 2u) << "each feature has its own";
    EXPECT_EQ(themes.FeatureMusics[0].ToggleKey, "Party");
    EXPECT_EQ(themes.FeatureMusics[1].Volume, 0.5f);
}
