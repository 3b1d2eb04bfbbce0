/*
 * Checks which mechanics MechanicsOf reads out of a level, and which colours the build-up view
 * gives to their spread, to moves and to win ratios. The helpers turn results into short text: a
 * set becomes its sorted keys and a colour one letter, so a row of levels can be compared as one
 * string. Most cases are tables whose strings hold one character per level. Two tests go through
 * whole tables of the game, so a new piece or a planned word that no mechanic covers fails here.
 */
#include "editor/organizer/BuildUp.h"

#include "base/Text.h"
#include "match3/model/Kinds.h"
#include "tests/Content.h"
#include "tests/KeptText.h"

#include <gtest/gtest.h>

#include <map>
#include <set>

using namespace ORVO;
using namespace ORVO::LevelEditor;

namespace {

// The failure it adds doesn't stop the test. It returns 0, still an index into Mechanics, so the
// caller can go on.
int NumberOf(std::string_view key) {
    for (std::size_t i = 0; i < Mechanics.size(); ++i)
        if (Mechanics[i].Key == key)
            return int(i);
    ADD_FAILURE() << key;
    return 0;
}

// Sorted, so that the expected strings don't depend on the order of the rows in Mechanics.
std::string Keys(const MechanicSet& set) {
    std::vector<std::string> keys;
    for (std::size_t i = 0; i < Mechanics.size(); ++i)
        if (set[i])
            keys.push_back(Mechanics[i].Key);
    std::sort(keys.begin(), keys.end());
    return Join(keys, " ");
}

// A colour that isn't listed becomes '?', which no expected string contains, so it shows up in the
// comparison at the place of its level.
char Letter(Color color) {
    for (auto [letter, known] : {std::pair{'r', Color{1, 0, 0}},
                                 {'y', Color{1, 235 / 255.0f, 4 / 255.0f}},
                                 {'g', Color{0, 1, 0}},
                                 {'b', Color{0, 0, 1}},
                                 {'m', Color{1, 0, 1}},
                                 {'k', Color{0, 0, 0}}})
        if (color == known)
            return letter;
    return '?';
}

}

TEST(BuildUp, TheShippedPlansNameWhatLevelsCanHave) {
    int number = 0;
    for (const std::string& line : Split(ReadFile("assets/levels/plan/places.jsonl"), '\n')) {
        // Counted before anything can be skipped, so that the number in the message is the line in
        // the file, starting at 1.
        ++number;
        const std::optional<Json> plan = Json::Parse(line);
        const Json* mechanics = plan ? plan->Find("mechanics") : nullptr;
        // A line that doesn't parse, such as a blank one, or that has no "mechanics", gives an
        // empty list and so nothing to check.
        for (const Json& word : mechanics ? mechanics->Items() : Json::List())
            if (std::ranges::none_of(Mechanics, [&](auto& known) { return known.Key == word.AnyText(); }))
                ExpectSound("levels/plan",
                            {Format("places.jsonl:{0}: no level can have \"{1}\"", number, word.AnyText())});
    }
}

TEST(BuildUp, ReadsMechanicsFromTheBoard) {
    struct Case {
        const char *words, *mechanics;
    };
    // The longer match has to win: Box_Red_1 is a ColorBox and not also a Box, and HoneyJar isn't
    // Honey. The last row holds words that count as no mechanic at all.
    for (const Case& c : {
             Case{"Box_2", "Box"},
             {"Box_Red_1", "ColorBox"},
             {"Box_1 Box_Blue_2 Box_3", "Box ColorBox"},
             {"HoneyJar", "HoneyJar"},
             {"Honey_1", "Honey"},
             {"Lawn_Mower_Red_Top Move_Bonus_3 Boom_Box_0 Brown_1", "BonusMove BoomBox Chestnut LawnMower"},
             {"Wall_Left Rope_Top_2 Growing_0 Ivy_2 TableCloth_0_3_10", "Growing Ivy Rope TableCloth Wall"},
             {"Red Entry Water Tunnel Falling Grass_1 Hidden_Object_0 Key_Red Butterfly_Red FireFlyJar_2",
              ""},
         }) {
        Match3::LevelView level;
        // All words of a case lie on one tile, so they are told apart by word and not by place.
        level.Layout = {{{0, 0}, Split(c.words, ' ')}};
        EXPECT_EQ(Keys(MechanicsOf(level)), c.mechanics) << c.words;
    }
}

TEST(BuildUp, ReadsMechanicsFromTheRestOfALevel) {
    Match3::LevelView level;
    level.Layout = {{{0, 0}, {"Rock_1"}}};
    // With boards in Layouts, the single Layout no longer counts: Ice and Stone come from the two
    // boards, and Rock_1 adds nothing to the expected keys.
    level.Layouts = {{{{{0, 0}, {"Ice_1"}}}}, {{{{0, 0}, {"Stone_1"}}}}};
    level.Streams.resize(1);
    level.WormHoles.resize(1);
    level.GardenHoses.resize(1);
    level.Goals.resize(2);
    level.Goals[0].GoalType = Match3::GoalType::Hidden;
    // This goal adds no key of its own, unlike Hidden above it and Blue below.
    level.Goals[1].GoalType = Match3::GoalType::Purple;
    EXPECT_EQ(Keys(MechanicsOf(level)), "GardenHose Hidden Ice Stone Stream WormHole") << "of all its boards";

    // A copy from before the change. The same level object is asked again, so an answer remembered
    // from the first call would fail.
    MechanicSet before = MechanicsOf(level);
    level.Goals[1].GoalType = Match3::GoalType::Blue;
    EXPECT_NE(MechanicsOf(level), before) << "another goal makes another level";

    level.Difficulties.resize(3);
    // Set on the last of three difficulties, so looking at the first one isn't enough. An amount
    // of 0 means that the colour doesn't come, and only the 5 below makes it a Chestnut.
    level.Difficulties[2].Probabilities = {{Match3::BlockColor::Brown, 0}};
    EXPECT_EQ(Keys(MechanicsOf(level)).find("Chestnut"), std::string::npos);
    level.Difficulties[2].Probabilities[0].ProbabilityAmount = 5;
    EXPECT_NE(Keys(MechanicsOf(level)).find("Chestnut"), std::string::npos);
}

// A planned slot names its mechanics by key, and each key must give back just itself, even where
// one is part of another, as Box is of ColorBox.
TEST(BuildUp, APlannedMechanicIsNoOtherOne) {
    for (const Mechanic& mechanic : Mechanics)
        EXPECT_EQ(Keys(MechanicsOf(EmptyLevelSlot{"Empty_1", 25, {mechanic.Key}})), mechanic.Key);
}

// A new piece has a row there, or is among those that any level may have.
TEST(BuildUp, KnowsEveryPieceOfTheGame) {
    using B = Match3::BlockType;
    // These types need no row in Mechanics. A type added here is no longer missed by this test
    // when its row is gone.
    const std::set<B> anywhere = {B::ColorBlock, B::Booster, B::ColorBooster, B::Dirt, B::Key};
    for (const Match3::BlockKind& kind : Match3::BlockKinds) {
        // A row covers a piece by the start of its word or by its goal. Rows may lack either, so
        // each is tested before it is compared.
        bool hasRow = std::any_of(Mechanics.begin(), Mechanics.end(), [&](const Mechanic& mechanic) {
            return (mechanic.Word && kind.Word.starts_with(mechanic.Word)) ||
                   (mechanic.Goal && mechanic.Goal == kind.Goal);
        });
        EXPECT_TRUE(hasRow || kind.Type == B::Spawning || anywhere.count(kind.Type)) << kind.Name;
    }
    // Blockers go through MechanicsOf itself instead of the table, as a word with one layer on a
    // board.
    for (const Match3::BlockerKind& kind : Match3::BlockerKinds) {
        Match3::LevelView level;
        level.Layout = {{{0, 0}, {std::string(kind.Word) + "_1"}}};
        EXPECT_TRUE(MechanicsOf(level).any()) << kind.Name;
    }
}

TEST(BuildUp, ColorsTellHowAMechanicIsSpread) {
    struct Case {
        const char *mechanic, *levels, *colors; // x: it is there, o: planned there
    };
    // Gaps and runs are judged by mechanic. For Gem, 4 levels without it are still green, 5 and 8
    // yellow, 9 and 10 red; for Lock, 2 are green, 3 yellow, 4 red. A run is coloured as a whole
    // by its full length: Wall is green up to 2 in a row, yellow at 3, red at 4. Lock is red even
    // at its first time after 6 levels, where Gem stays green after 12.
    for (const Case& c : {
             Case{"Gem", "x....x.....x.........x..........x", "g....g.....y.........r..........r"},
             {"Gem", "x........x", "g........y"},
             {"Gem", "............x..x", "............g..g"}, // nothing is late at its first time
             {"Lock", "......x", "......r"},
             {"Gem", "xxx.xxxx.xxxxx.xxxxxx", "ggg.bbbb.bbbbb.mmmmmm"},
             {"Box", "xxx.xxxxx.xxxxxx", "ggg.yyyyy.rrrrrr"},
             {"Wall", "x.xx.xxx.xxxx", "g.gg.yyy.rrrr"},
             {"Lock", "x..x...x....x", "g..g...y....r"},
             {"Lock", "xxxx.xxxxxx", "bbbb.mmmmmm"},
             {"Rope", "xxxxxxo", "ggggggk"},
         }) {
        int mechanic = NumberOf(c.mechanic);
        BuildUpLevels levels;
        for (char sign : std::string_view(c.levels)) {
            BuildUpLevel& level = levels.emplace_back();
            // Set for 'x' and 'o' alike, since a planned level uses the mechanic too. Only Empty
            // tells them apart, and turns the colour to black.
            level.Uses[std::size_t(mechanic)] = sign != '.';
            level.Empty = sign == 'o';
        }
        std::string colors;
        for (int i = 0; i < int(levels.size()); ++i)
            colors += levels[std::size_t(i)].Uses.any() ? Letter(MechanicColor(levels, i, mechanic)) : '.';
        EXPECT_EQ(colors, c.colors) << c.mechanic << " " << c.levels;
    }
}

// All of them over the same order: those that are alike stand together.
TEST(BuildUp, EachMechanicIsSpreadInItsOwnWay) {
    const std::string_view order = "xxxx.xx.x..x...x.....x......xxxxxx..........x";
    std::map<std::string, std::string> ways;
    for (int mechanic = 0; mechanic < int(Mechanics.size()); ++mechanic) {
        BuildUpLevels levels(order.size());
        for (std::size_t i = 0; i < order.size(); ++i)
            levels[i].Uses[std::size_t(mechanic)] = order[i] == 'x';
        std::string colors;
        for (int i = 0; i < int(levels.size()); ++i)
            colors += order[std::size_t(i)] == 'x' ? Letter(MechanicColor(levels, i, mechanic)) : '.';
        // Mechanics with the same colours share one entry. The map sorts by colours, so the text
        // comes out the same from run to run.
        ways[colors] += std::string(" ") + Mechanics[std::size_t(mechanic)].Key;
    }
    // The order goes on top, so that each colour stands right below its level.
    std::string text = std::string(order) + "\n";
    for (const auto& [colors, mechanics] : ways)
        text += colors + mechanics + "\n";
    CompareWithKept("kept", text);
}

TEST(BuildUp, ColorsTellWhereMovesAreAlike) {
    struct Case {
        std::vector<int> moves;
        const char* colors;
    };
    constexpr int planned = -1; // no level is there yet
    // Four equal numbers are red and a differing fifth stays green. Levels with 0 moves still
    // count as levels: 20, 0, 0, 0 is red, while three planned ones between two 20s leave all
    // green.
    for (const Case& c : {Case{{35, 36, 35, 30}, "gggg"},
                          {{35, 36, 35, 40}, "rrrr"},
                          {{30, 40, 30, 20, 21}, "gyggg"},
                          {{20, 20, 20, 20, 21}, "rrrrg"},
                          {{35, 35, 35, 35, 34}, "rrrrg"},
                          {{20, 0, 0, 0}, "rrrr"},
                          {{20, 0, 0, 34}, "gggg"},
                          {{20, planned, planned, planned, 20}, "ggggg"}}) {
        BuildUpLevels levels;
        // A planned level gets 0 moves and is marked Empty, which keeps it apart from a real level
        // with 0 moves.
        for (int moves : c.moves)
            levels.push_back({{}, std::max(moves, 0), moves == planned});
        std::string colors;
        for (int i = 0; i < int(levels.size()); ++i)
            colors += Letter(MovesColor(levels, i));
        EXPECT_EQ(colors, c.colors);
    }
    // The ratio runs from 0 to 100: red at 0, full green at 50, no red left at 100.
    EXPECT_EQ(Letter(WinRatioColor(0)), 'r');
    EXPECT_NEAR(WinRatioColor(50).G, 1, 1e-4);
    EXPECT_NEAR(WinRatioColor(100).R, 0, 1e-4);
}

TEST(BuildUp, FindsNeighboursThatAreAlike) {
    // Levels 0 and 3 have equal, empty sets but don't touch, so they aren't alike. Both ends have
    // just one neighbour to compare with.
    BuildUpLevels levels(4);
    levels[1].Uses.set(3);
    levels[2].Uses.set(3);
    EXPECT_FALSE(IsLikeNeighbour(levels, 0));
    EXPECT_TRUE(IsLikeNeighbour(levels, 1));
    EXPECT_TRUE(IsLikeNeighbour(levels, 2));
    EXPECT_FALSE(IsLikeNeighbour(levels, 3));
}
