#include "base/Contains.h"
#include "base/Error.h"
#include "base/Json.h"
#include "base/Text.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/GridCopy.h"
#include "match3/model/LevelWriter.h"
#include "tests/Dice.h"
#include "tests/KeptText.h"
#include "tests/match3/model/Board.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace ORVO;
using namespace ORVO::Match3;

// What a cell says comes back in the one way in which it is written.
TEST(Level, CellsAreReadAndWritten) {
    struct Case {
        const char *Cell, *Written;
    };
    for (const Case& c : {
             Case{"None+Bubble", "None"},
             Case{"Red+Gem_2", "Red"}, // the first block counts
             Case{"Gem_2+Red", "Gem_2"},
             Case{"Brown", "Brown_1"},
             Case{"Brown_2", "Brown_2"},
             Case{"Ivy_1", "Ivy_1"},
             Case{"Ivy_2", "Ivy_2"},
             Case{"Ivy_3", "Ivy_1"},
             Case{"Box_2", "Box_2"},
             Case{"Box_Red_2", "Box_Red_2"},
             Case{"Chain_1+Box_1+Green", "Green+Chain_1+Box_1"},
             Case{"Lock_1_3", "Lock_1_0"}, // numbers are written without gaps
             Case{"Lock_1_0+Lock_2_1", "Lock_1_0+Lock_2_1"}, // each number once
             Case{"Move_Bonus_5", "Move_Bonus_5"},
             Case{"Booster_3", "Booster_3"},
             Case{"Color_Booster+Ice_1", "Color_Booster+Ice_1"},
             Case{"Ice_2", ""}, // no block, no ice
             Case{"Key_Red", "Key_Red"},
             Case{"Butterfly_Entry", "Butterfly_Entry"},
             Case{"Lawn_Mower_Blue_4_3_1_Down", "Lawn_Mower_Blue_0_3_1_Top"},
             Case{"Growing_2+Box_1+Bubble", "Growing_2"},
             Case{"Tunnel_Water+Grass_1+Red", "Tunnel_Water+Red"},
             Case{"Tunnel+Water+Lily_Pad+Bubble", "Bubble+Water+Lily_Pad"},
             Case{"Grass_1+Lily_Pad", "Grass_1"}, // it would lie on land
             Case{"Exit+Rope_Top_2+Wall_Left+Entry+Stone_1+Grass_3+Non_Start_Booster+Sunshine",
                  "Entry+Exit+Wall_Left+Rope_Top_2+Grass_3+Stone_1+Non_Start_Booster"},
             Case{"Hidden_Object_7+Boom_Box_3+TableCloth_2_1_9_2",
                  "Hidden_Object_0+Boom_Box_0_1+TableCloth_0_1_9"},
         }) {
        LevelView view = View(c.Cell);
        view.BoomBoxColors = {BlockColor::Red};
        TestBoard board(view);
        std::string written = Join(WriteLevel(board).Layout.front().Layouts, "+");
        EXPECT_EQ(written, c.Written) << c.Cell;
    }
}

// All that a level says but for its cells, each thing with a value of its own.
TEST(Level, WhatALevelSaysIsWrittenBack) {
    LevelView view = View("Exit+R G B / Entry+G Water Water / G B R");
    view.Id = "a-level";
    view.Version = 3;
    view.AmountOfMoves = 17;
    view.RandomSeed = 12;
    view.ColorBoosterCollected = 70;
    view.Spicy = true;
    view.Goals = {{GoalType::Red, 5, 2}, {GoalType::Gem, 4, 1}};
    view.MaxConcurrentFallingItems = 1;
    view.MaxConcurrentButterflies = 2;
    view.MaxConcurrentFireworks = 3;
    view.MaxConcurrentMysteryBags = 4;
    view.MaxConcurrentKeys = 5;
    view.Streams = {{{{1, 1}, {2, 1}}}};
    view.WormHoles = {{{0, 0}, {2, 2}}};
    view.MysteryBagSettings = {{MysteryBagType::Box, 6}, {MysteryBagType::Green, 7}};
    view.BoomBoxColors = {BlockColor::White, BlockColor::Red};
    view.ChestnutLayers = 2;
    view.ColorBoosterNeeded = 80;
    view.AutoMatchChance = 9;
    view.ChestnutProbabilities = {{1, 10}, {3, 11}};
    view.Tutorial = {{{"first", "text-1", {1, 2}, {{0, 0}, {1, 0}}, {{true, {0, 0}, {1, 0}}}},
                      {"second", "text-2", {3, 4}, {{2, 2}}, {}}}};
    LevelView written = WriteLevel(TestBoard(view));
    written.Layout = view.Layout;
    EXPECT_EQ(Split(ToJson(written).Dump(), '{'), Split(ToJson(view).Dump(), '{'));
    view.AmountOfMoves = 0;
    EXPECT_EQ(WriteLevel(TestBoard(view)).GameState, 2) << "lost";
}

TEST(Level, MistakesAreNamed) {
    struct Case {
        const char* Name;
        void (*Break)(LevelView&);
    };
    for (const Case& c : {
             Case{"LevelDimensions",
                  [](LevelView& view) {
                      view.LevelDimensions = {1 << 20, 1 << 20};
                  }},
             Case{"LevelDimensions", [](LevelView& view) { view.LevelDimensions.Y = -1; }},
             Case{"LevelDimensions", [](LevelView& view) { view.LevelDimensions.Y = 1000; }},
             Case{"Cell (2, 1) is missing", [](LevelView& view) { view.Layout.pop_back(); }},
             Case{"Cell (1, 0), \"Gem_x\"", [](LevelView& view) { view.Layout[1].Layouts = {"Gem_x"}; }},
             Case{"\"Booster_99999\"", [](LevelView& view) { view.Layout[0].Layouts = {"Booster_99999"}; }},
             Case{"\"Box_Pink_1\"", [](LevelView& view) { view.Layout[0].Layouts = {"Box_Pink_1"}; }},
             Case{"\"Box_Brown_1\"", [](LevelView& view) { view.Layout[0].Layouts = {"Box_Brown_1"}; }},
             Case{"\"Lawn_Mower_Red\": has too few",
                  [](LevelView& view) { view.Layout[0].Layouts = {"Lawn_Mower_Red"}; }},
             Case{"\"Pink\" is no colour",
                  [](LevelView& view) { view.Layout[0].Layouts = {"Lawn_Mower_Pink_0_3_0_Top"}; }},
             Case{"\"Grass\": has too few", [](LevelView& view) { view.Layout[0].Layouts = {"Grass"}; }},
             Case{"another lock",
                  [](LevelView& view) { view.Layout[0].Layouts = view.Layout[1].Layouts = {"Lock_1_0"}; }},
             Case{"a boom box",
                  [](LevelView& view) {
                      view.Layout[0].Layouts = {"Tunnel", "Boom_Box_0"};
                  }},
             Case{"Probabilities: Purple is listed twice",
                  [](LevelView& view) { view.Probabilities.push_back(view.Probabilities[0]); }},
             Case{"Probabilities", [](LevelView& view) { view.Probabilities[0].Color = BlockColor(99); }},
             Case{"Probabilities: 1000001",
                  [](LevelView& view) { view.Probabilities[0].ProbabilityAmount = 1000001; }},
             Case{"2 layers are listed twice",
                  [](LevelView& view) {
                      view.ChestnutProbabilities = {{2, 10}, {1, 10}, {2, 10}};
                  }},
             Case{"Goals", [](LevelView& view) { view.Goals = {{GoalType(-3)}}; }},
             Case{"Goals: less than nothing",
                  [](LevelView& view) {
                      view.Goals = {{GoalType::Red, -1}};
                  }},
             Case{"Goals: less than nothing",
                  [](LevelView& view) {
                      view.Goals = {{GoalType::Red, 1, -1}};
                  }},
             Case{"Goals: 1000001",
                  [](LevelView& view) {
                      view.Goals = {{GoalType::Red, 1000001}};
                  }},
             Case{"Goals: 1000001",
                  [](LevelView& view) {
                      view.Goals = {{GoalType::Red, 1, 1000001}};
                  }},
             Case{"MysteryBagSettings: 1000001",
                  [](LevelView& view) {
                      view.MysteryBagSettings = {{MysteryBagType::Box, 1000001}};
                  }},
             Case{"ChestnutProbabilities: 1000001",
                  [](LevelView& view) {
                      view.ChestnutProbabilities = {{1000001, 1}};
                  }},
             Case{"ChestnutProbabilities: 1000001",
                  [](LevelView& view) {
                      view.ChestnutProbabilities = {{1, 1000001}};
                  }},
             Case{"table cloth", [](LevelView& view) { view.Layout[0].Layouts = {"TableCloth_0_99_5"}; }},
             Case{"AmountOfMoves: 1000001", [](LevelView& view) { view.AmountOfMoves = 1000001; }},
             Case{"AmountOfMoves: -1000001", [](LevelView& view) { view.AmountOfMoves = -1000001; }},
             Case{"MysteryBagSettings",
                  [](LevelView& view) {
                      view.MysteryBagSettings = {{MysteryBagType::Count, 5}};
                  }},
             Case{"BoomBoxColors", [](LevelView& view) { view.BoomBoxColors = {BlockColor(99)}; }},
             Case{"a stream",
                  [](LevelView& view) {
                      view.Streams = {{{{0, 0}}}};
                  }},
             Case{"Cell (7, 0)",
                  [](LevelView& view) {
                      view.GardenHoses = {{{{7, 0}, {8, 0}}}};
                  }},
             Case{"a garden hose",
                  [](LevelView& view) {
                      view.GardenHoses = {{{{0, 0}, {0, 0}}}};
                  }},
             Case{"the entry of two wormholes",
                  [](LevelView& view) {
                      view.WormHoles = {{{0, 0}, {1, 1}}, {{0, 0}, {2, 1}}};
                  }},
             Case{"the exit of two wormholes",
                  [](LevelView& view) {
                      view.WormHoles = {{{0, 0}, {2, 1}}, {{1, 0}, {2, 1}}};
                  }},
             Case{"a wormhole ends outside",
                  [](LevelView& view) {
                      view.WormHoles = {{{0, 0}, {3, 1}}};
                  }},
             Case{"a wormhole ends outside",
                  [](LevelView& view) {
                      view.WormHoles = {{{3, 1}, {0, 0}}};
                  }},
             Case{"leads back to itself",
                  [](LevelView& view) {
                      view.WormHoles = {{{0, 0}, {0, 1}}};
                  }},
             Case{"leads back to itself",
                  [](LevelView& view) {
                      view.WormHoles = {{{0, 0}, {0, 0}}};
                  }},
             Case{"leads back to itself",
                  [](LevelView& view) {
                      view.WormHoles = {{{0, 0}, {1, 1}}, {{1, 0}, {0, 1}}};
                  }},
             Case{"Tutorial",
                  [](LevelView& view) {
                      view.Tutorial = {{{"", "", {}, {{9, 9}}}}};
                  }},
         }) {
        LevelView view = View("R G B / R G B");
        c.Break(view);
        try {
            TestBoard board(view);
            ADD_FAILURE() << c.Name << " has been built";
        } catch (const Error& error) {
            EXPECT_NE(std::string(error.what()).find(c.Name), std::string::npos) << error.what();
        }
    }
}

TEST(Level, EachThingOfSeveralCellsKeepsItsNumber) {
    LevelView view = View("Boom_Box_3 Boom_Box_3 Boom_Box_7 Hidden_Object_5 Hidden_Object_5 Hidden_Object_2 "
                          "TableCloth_1_1_9 TableCloth_1_1_9 TableCloth_4_2_9");
    view.BoomBoxColors = {BlockColor::Red};
    EXPECT_EQ(Show(*TestBoard(view).Level),
              "Boom_Box_0_1 Boom_Box_0_1 Boom_Box_1_1 Hidden_Object_0 Hidden_Object_0 Hidden_Object_1 "
              "TableCloth_0_1_9 TableCloth_0_1_9 TableCloth_1_2_9");
}

TEST(Level, WordsThatMeanNothingAreNamed) {
    EXPECT_EQ(UnreadWords(View("R+Chain_1 G+Chian_1+Grass_2 Gren")),
              (std::vector<std::string>{"Cell (1, 0), \"Chian_1\"", "Cell (2, 0), \"Gren\""}));
}

TEST(Level, TheLargestValuesAreStillAllowed) {
    LevelView view = View("R G B / Gem_10000 G B");
    view.AmountOfMoves = view.Probabilities[0].ProbabilityAmount = 1000000;
    view.Goals = {{GoalType::Red, 1000000, 1000000}};
    EXPECT_EQ(TestBoard(view).At(0, 0).GetBlock()->Layers, 10000);
    std::string wide = "R";
    for (int x = 1; x < MaxBoardSide; ++x)
        wide += x % 2 ? " G" : " R";
    TestBoard(wide.c_str());
}

TEST(Level, PlainEntriesBringEverythingUnlessOthersDo) {
    TestBoard plain("Entry");
    EXPECT_TRUE(plain.At(0, 0).IsFallingObjectEntry() && plain.At(0, 0).IsSpecialEntry());
    TestBoard named("Entry Falling_Entry Special_Only_Entry");
    EXPECT_TRUE(named.At(0, 0).IsEntry());
    EXPECT_FALSE(named.At(0, 0).IsFallingObjectEntry() || named.At(0, 0).IsSpecialEntry());
    LevelView cut = View("Entry Falling_Entry");
    cut.LevelDimensions = {1, 1};
    EXPECT_FALSE(TestBoard(cut).At(0, 0).IsFallingObjectEntry()) << "named in a cell outside of the board";
}

TEST(Level, RandomBlocksComeFromTheSeedAndMakeNoLines) {
    LevelView view =
        View("Color Color Color Color / Color Color Color Color / Key Color Color+Ice_2 R+Color");
    view.Probabilities.push_back({BlockColor::Brown, 1000});
    view.RandomSeed = 7;
    TestBoard board(view);
    std::string first = Show(*board.Level);
    view.RandomSeed = 7;
    EXPECT_EQ(Show(*TestBoard(view).Level), first);
    view.RandomSeed = 8;
    EXPECT_NE(Show(*TestBoard(view).Level), first);
    EXPECT_EQ(first.find("Brown"), std::string::npos);
    EXPECT_EQ(board.At(2, 0).GetBlock()->Ice, 2);
    EXPECT_TRUE(board.At(0, 0).GetBlock()->IsKey());
    EXPECT_TRUE(TestBoard("Key+Butterfly").At(0, 0).GetBlock()->IsButterfly()) << "whichever is named first";
}

TEST(Level, ColumnsGoOnThroughWormholes) {
    LevelView view = View("G . / . . / R .");
    view.WormHoles = {{{0, 1}, {1, 2}}};
    TestBoard board(view);
    EXPECT_EQ(Show(GetTilesAbove(board, board.At(1, 0))), "1,1 1,2 0,1 0,2");
    EXPECT_EQ(Show(GetTilesBelow(board, board.At(0, 2))), "1,0 1,1 1,2 0,1 0,0");
}

TEST(Level, ACopyIsABoardOfItsOwn) {
    LevelView view =
        View("R+Chain_1 TableCloth_0_3_5+G Boom_Box_0 / Lawn_Mower_Red_0_3_1_Left B+Bubble Lock_2_0 / . . .");
    view.BoomBoxColors = {BlockColor::Red, BlockColor::Blue};
    view.GardenHoses = {{{{0, 0}, {1, 0}, {2, 0}}}};
    view.Goals = {{GoalType::Red, 5, 2}};
    TestBoard board(view);
    std::string before = Show(*board.Level);
    std::shared_ptr<LevelInternal> copy = GetGridCopy(board);
    EXPECT_EQ(Show(*copy), before);
    EXPECT_EQ(copy->Locks, board.Level->Locks) << "keys look for them";
    EXPECT_EQ(copy->Grid.At(1, 2)->TableCloth, copy->TableCloths[0]) << "it covers until it has enough";

    copy->Grid.At(0, 2)->GetBlocker(BlockerType::Chain)->Layers = 0;
    copy->Grid.At(2, 2)->GetBoomBox()->Colors.clear();
    copy->TableCloths[0]->Collected = 5;
    copy->LawnMowers[0]->Collected = 3;
    copy->Goals[0].Collected = 5;
    GardenHosePiecesInternal& hose = *copy->Grid.At(0, 0)->GetBlock()->GardenHosePieces;
    EXPECT_EQ(hose.GetHeadPiece().GardenHose, copy->Grid.At(2, 0)->GetBlock());
    hose.Pieces.clear();
    EXPECT_EQ(Show(*board.Level), before);
    EXPECT_EQ(board.Level->TableCloths[0]->Collected + board.Level->LawnMowers[0]->Collected, 1);
    EXPECT_EQ(board.Level->Goals[0].Collected, 2);
}

// Numbers after "Hidden_Object_" are the objects; layers of grass say what the player can see.
TEST(Level, WhereHiddenObjectsCanBe) {
    struct Case {
        const char *Name, *Board, *Possible, *Definitive;
    };
    for (const Case& c : {
             Case{"one half is bare, the other is known", "Hidden_Object_0 Hidden_Object_0+Grass_2 Grass_2",
                  "1,0", "1,0"},
             Case{"a shining tile with one deep neighbour",
                  "Hidden_Object_0+Grass_1 Hidden_Object_0+Grass_2 .", "0,0 1,0", "0,0 1,0"},
             Case{"one that is found leaves a single way for the other",
                  "Hidden_Object_0+Grass_2 Hidden_Object_0+Grass_1 Hidden_Object_1+Grass_2 "
                  "Hidden_Object_1+Grass_1 .",
                  "3,0 2,0 1,0 0,0", "3,0 2,0 1,0 0,0"},
             Case{"two ways to go on: the last object is near",
                  "Hidden_Object_0+Grass_2 Hidden_Object_0+Grass_1 Grass_2 . Grass_2", "0,0 2,0 1,0", "1,0"},
             Case{"nothing found yet: anything deep that has a deep neighbour",
                  "Hidden_Object_0+Grass_2 Hidden_Object_0+Grass_2 . Grass_2", "0,0 1,0", ""},
         }) {
        TestBoard board(c.Board);
        auto show = [&](const std::vector<Point>& points) {
            TileList tiles;
            for (Point point : points)
                tiles.push_back(board.Level->Grid.At(point));
            return Show(tiles);
        };
        EXPECT_EQ(show(board.Level->PossibleHiddenObjectTiles), c.Possible) << c.Name;
        EXPECT_EQ(show(board.Level->DefinitiveHiddenObjectLocations), c.Definitive) << c.Name;

        board.Level->HiddenObjects.clear(); // all of them have been found
        SetPotentialHiddenObjectTiles(*board.Level);
        EXPECT_EQ(show(board.Level->PossibleHiddenObjectTiles), "") << c.Name;
        EXPECT_EQ(show(board.Level->DefinitiveHiddenObjectLocations), "") << c.Name;
    }
}

// The same for gnomes that chance has hidden: "!" where one surely is, "?" where one may be, and the layers
// of all other cells.
TEST(Level, WhereAnyHiddenObjectsCanBe) {
    std::string text;
    for (unsigned seed = 0; seed < 40; ++seed) {
        Dice dice(seed);
        LevelView view = View(". . . . . . / . . . . . . / . . . . . . / . . . . . .");
        auto words = [&](Point at) -> std::vector<std::string>& {
            return std::find_if(view.Layout.begin(), view.Layout.end(),
                                [&](const TileLayout& cell) { return cell.Location == at; })
                ->Layouts;
        };
        for (int gnome = 0; gnome < 1 + int(seed % 4); ++gnome) {
            bool isUpright = dice.Below(2);
            Point one = {dice.Below(5), dice.Below(3)}, other = one + (isUpright ? Point{0, 1} : Point{1, 0});
            if (!words(one).empty() || !words(other).empty())
                continue;
            words(one) = {Format("Hidden_Object_{0}", gnome), Format("Grass_{0}", 1 + dice.Below(2))};
            words(other) = {Format("Hidden_Object_{0}", gnome), Format("Grass_{0}", dice.Below(3))};
        }
        for (TileLayout& cell : view.Layout)
            if (cell.Layouts.empty())
                cell.Layouts = {Format("Grass_{0}", dice.Below(4) ? 2 : 0)};
        TestBoard board(view);
        std::shared_ptr<LevelInternal> copy = GetGridCopy(board);
        for (int y = 3; y >= 0; --y, text += y < 0 ? "\n" : " ")
            for (int x = 0; x < 6; ++x)
                text += Contains(copy->DefinitiveHiddenObjectLocations, Point{x, y}) ? "!"
                        : Contains(copy->PossibleHiddenObjectTiles, Point{x, y})
                            ? "?"
                            : ToText(copy->Grid.At(x, y)->GetGrass());
    }
    CompareWithKept("games", text);
}

TEST(Level, WhatATileAllows) {
    struct Case {
        const char *Cell,
            *Allows; // Moved, Swapped, matched (L for line), reached by a neighbouring Red or Green
    };
    for (const Case& c : {
             Case{".", "S"},
             Case{"R", "MSL"},
             Case{"R+Ice_1", "L"},
             Case{"R+Chain_1", "L"},
             Case{"R+Box_1", "RG"},
             Case{"R+Ivy_1", "MSL"},
             Case{"R+Ivy_2", "L"},
             Case{"R+Honey_1", "RG"},
             Case{"R+Lock_1_0+Box_1", ""},
             Case{"Box_Red_1", "R"},
             Case{"Rock_2", ""},
             Case{"Rock_1", "RG"},
             Case{"R+TableCloth_0_1_1", "M"},
             Case{"HoneyJar", "MSRG"},
             Case{"Dirt_1", "RG"},
             Case{"Gem_1", "RG"},
             Case{"Mushroom_2", "RG"},
             Case{"Mushroom_1", ""},
             Case{"Brown", "MSRG"},
             Case{"Brown+Ivy_2", ""},
             Case{"Booster_1", "MS"},
             Case{"Water", ""},
             Case{"Water+Lily_Pad", "S"},
             Case{"Tunnel+#", "M"},
             Case{"Growing_1", "RG"},
         }) {
        TestBoard board(c.Cell);
        const TileInternal& tile = board.At(0, 0);
        std::string allows;
        allows += tile.IsMoveable() ? "M" : "";
        allows += tile.IsSwapable() ? "S" : "";
        allows += tile.IsMatchable() ? "L" : "";
        allows += tile.IsAffectedByNeighbouringMatch(BlockColor::Red) ? "R" : "";
        allows += tile.IsAffectedByNeighbouringMatch(BlockColor::Green) ? "G" : "";
        EXPECT_EQ(allows, c.Allows) << c.Cell;
    }
}
