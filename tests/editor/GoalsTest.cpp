/*
 * Compares goals and settings with numbers worked out by hand, and the goals of Match3::OwnLevels
 * with a count of what lies on their boards. CountOnBoard and GetGoals work on a LevelDesign, and
 * the second throws a Refusal whose wording is checked too. CompleteSettings, SetWeight and
 * SetDoubleChestnuts change a LevelView in place and are then read back, by a getter or as JSON
 * text.
 */
#include "editor/grid/Goals.h"
#include "base/Json.h"
#include "editor/grid/CookieSizes.h"
#include "editor/grid/DesignMapping.h"
#include "editor/grid/LevelSettings.h"
#include "editor/grid/Painting.h"
#include "tests/match3/model/AnyLevel.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace ORVO;
using namespace ORVO::LevelEditor;
using Match3::DifficultyLevel;
using Match3::GoalType;

TEST(Goals, CountWhatLiesOnTheBoard) {
    for (const auto& [name, level] : Match3::OwnLevels())
        for (const Match3::Goal& goal : level.Goals) {
            // A goal without a count on the board gives nullopt and passes, because value_or then
            // puts goal.Needed on both sides.
            std::optional<int> count = CountOnBoard(ReadDesign(level), goal.GoalType);
            EXPECT_EQ(count.value_or(goal.Needed), goal.Needed) << name << ", " << KindOf(goal.GoalType).Name;
        }
}

TEST(Goals, AreRefusedWhenNobodyCouldMeetThem) {
    LevelDesign design = LevelDesign::Full();
    // The tried goal stays in the design after the call, so GetGoals can be asked again about the
    // last one.
    auto refusal = [&](GoalType type, int needed) -> std::string {
        design.Settings.Goals = {{type, needed}};
        try {
            GetGoals(design);
            return "";
        } catch (const Refusal& refusal) {
            return refusal.Says.Message;
        }
    };
    // Has to come before the first call of refusal, which puts a goal into the design.
    EXPECT_THROW(GetGoals(design), Refusal) << "there is none yet";
    EXPECT_EQ(refusal(GoalType::Red, 12), "");
    EXPECT_EQ(refusal(GoalType::Red, 0), "Please enter how many the goal \"Red\" needs.");
    EXPECT_EQ(refusal(GoalType::Ivy, 12), "Nothing on the board counts for the goal \"Ivy\".");
    EXPECT_NE(refusal(GoalType::Hidden, 1).find("needs at least one layout"), std::string::npos);
    // One gnome for each layout: 2 cells agree with 2 cells elsewhere, but not with the 8 cells of
    // a 4 by 2 rectangle.
    Cells small = {{0, 0}, {1, 0}}, other = {{4, 4}, {4, 5}}, large = Painter::Rectangle({0, 0}, {3, 1});
    design.Layouts = {{{small}}, {{other}}};
    EXPECT_EQ(refusal(GoalType::Hidden, 9), "") << "at other places";
    // 9 were asked for, but each layout hides one gnome, so the number comes from the layouts.
    EXPECT_EQ(GetGoals(design)[0].Needed, 1);
    design.Layouts = {{{small}}, {{large}}};
    EXPECT_EQ(refusal(GoalType::Hidden, 1),
              "Different amounts of gnomes for some layouts. The page \"Ground\" shows them in red.");
}

TEST(Goals, GnomesAreCountedByTheirSizes) {
    HiddenObjectLayout layout;
    // Size 3 goes in three times, as 6 by 3, 3 by 6 and 6 by 3, so in the expected text the count
    // equals the size.
    for (int size = 1; size <= 6; ++size)
        for (int count = 0; count < size; ++count) // upright or lying
            layout.HiddenObjects.push_back(Painter::Rectangle(
                {0, 0}, count % 2 ? Point{size - 1, 2 * size - 1} : Point{2 * size - 1, size - 1}));
    EXPECT_EQ(CookieSizes(layout).Text(), "1-S, 2-M, 3-L, 4-XL, 5-XXL, 6-XXXL");
}

TEST(LevelSettings, SayHowManyChestnutsAreDouble) {
    Match3::LevelView level;
    EXPECT_EQ(DoubleChestnuts(level), 0);
    level.ChestnutLayers = 2;
    EXPECT_EQ(DoubleChestnuts(level), 100);
    SetDoubleChestnuts(level, 30);
    EXPECT_EQ(DoubleChestnuts(level), 30);
    EXPECT_EQ(level.ChestnutLayers, 1) << "or the game would make all of them double";
    std::ranges::reverse(level.ChestnutProbabilities);
    EXPECT_EQ(DoubleChestnuts(level), 30) << "in either order";
}

TEST(LevelSettings, HaveEveryDifficultyWithTheSameColours) {
    Match3::LevelView level;
    auto add = [&](DifficultyLevel difficulty, int chance, int red) {
        level.Difficulties.push_back({difficulty, {{BlockColor::Red, red}}, red, chance});
    };
    add(DifficultyLevel::Easy, 60, 35);
    add(DifficultyLevel::Medium, 40, 1);
    add(DifficultyLevel::Hard, 20, 2);
    // A second Hard, whose chance of 99 must not turn up in the list below.
    add(DifficultyLevel::Hard, 99, 3);
    level.Goals.resize(3);
    CompleteSettings(level);
    EXPECT_EQ(level.Goals.size(), 2u) << "the page has no room for more";
    std::string found;
    // The red weight 35 of the first entry replaces the 1 and 2 of the others. The chances stay,
    // and the two added difficulties take theirs from a neighbour: Super easy the 60 of Easy,
    // Super hard the 20 of Hard.
    for (const Match3::DifficultySettingsView& each : level.Difficulties) {
        found += NameOf(each.DifficultyLevel) + " " + std::to_string(each.AutoMatchChanceLow) + ", ";
        EXPECT_EQ(each.Probabilities[0].ProbabilityAmount, 35);
        EXPECT_EQ(each.ColorBoosterNeeded, 35);
    }
    EXPECT_EQ(found, "Easy 60, Medium 40, Hard 20, Super easy 60, Super hard 20, ");
    SetWeight(level, BlockColor::Green, 7);
    EXPECT_EQ(WeightOf(level, BlockColor::Green), 7);
    // The new weight of green is in this text, so a second run that changed it would show.
    std::string before = ToJson(level).Dump();
    CompleteSettings(level);
    EXPECT_EQ(ToJson(level).Dump(), before) << "nothing is left to do";
}
