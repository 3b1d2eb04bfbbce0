#include "editor/grid/Winning.h"
#include "backend/levels/LevelFolder.h"
#include "base/Text.h"
#include "editor/grid/DesignMapping.h"
#include "editor/grid/LevelSettings.h"
#include "editor/grid/Painting.h"
#include "match3/model/LevelText.h"
#include "player/LevelRecords.h"
#include "tests/Content.h"
#include "tests/match3/model/AnyLevel.h"

#include <gtest/gtest.h>

using namespace ORVO;
using namespace ORVO::LevelEditor;
using Match3::GoalType;

namespace {

std::string RefusalOf(const LevelDesign& design) {
    try {
        ValidateWinnable(design);
        return "";
    } catch (const Refusal& refusal) {
        return refusal.Says.Message;
    }
}

LevelDesign Filled(GoalType goal, int needed) {
    LevelDesign design = LevelDesign::Full();
    design.Settings = NewSettings();
    design.Settings.Goals = {{goal, needed}};
    Painter::FillEmptyGridWithQuestionMark(design);
    return design;
}

}

TEST(Winning, TheShippedLevelsCanBeWon) {
    for (const std::string& id : LevelFolder("assets/levels").Order())
        try {
            LevelDesign design = ReadDesign(Match3::ReadLevelText(ReadFile("assets/levels/" + id + ".json")));
            CompleteSettings(design.Settings);
            if (const std::string problem = RefusalOf(design); !problem.empty())
                ExpectSound("levels", {WithLine("assets/levels", id + ".json: Goals: " + problem)});
        } catch (const Error&) { // an empty place, or what another test names
        }
}

TEST(Winning, SaysWhatNobodyCanWin) {
    LevelDesign empty = LevelDesign::Full();
    empty.Settings = NewSettings();
    EXPECT_NE(RefusalOf(empty).find("\"Fill ?\""), std::string::npos);

    struct Case {
        GoalType Goal;
        int Needed;
        const char* Says; // "": it can be won, as far as anybody can tell
        void (*Change)(LevelDesign&) = [](LevelDesign&) {};
    };
    for (const Case& c : {
             Case{GoalType::Red, 9, ""},
             {GoalType::Green, 9, "page \"Difficulty\""}, // its weight is 0 in a new level
             {GoalType::Green, 9, "", [](LevelDesign& d) { SetWeight(d.Settings, BlockColor::Green, 5); }},
             {GoalType::Green, 9, "",
              [](LevelDesign& d) {
                  d.Settings.MysteryBagSettings = {{Match3::MysteryBagType::Green, 1}};
              }},
             {GoalType::Chestnut, 9, "page \"Difficulty\""},
             {GoalType::Chestnut, 9, "",
              [](LevelDesign& d) {
                  d.At({3, 8}).ChestnutEntry = true;
              }},
             {GoalType::Falling, 1, "how many may be there at once"},
             {GoalType::Falling, 1, "", [](LevelDesign& d) { d.Settings.MaxConcurrentFallingItems = 1; }},
             {GoalType::Falling, 1, "exit",
              [](LevelDesign& d) {
                  for (auto& tile : d.Tiles())
                      tile.Exit = false;
              }},
             {GoalType::Butterfly, 1, "Paint an entry",
              [](LevelDesign& d) { d.Settings.MaxConcurrentButterflies = 1; }},
             {GoalType::Butterfly, 1, "",
              [](LevelDesign& d) {
                  d.At({3, 3}).AnyColor = BlockType::Butterfly;
              }},
             {GoalType::Butterfly, 1, "",
              [](LevelDesign& d) {
                  d.Settings.MaxConcurrentButterflies = 1;
                  d.At({3, 3}).ButterflyEntry = true;
              }},
             {GoalType::Butterfly, 1, "",
              [](LevelDesign& d) {
                  d.Settings.MysteryBagSettings = {{Match3::MysteryBagType::Frogs, 1}};
              }},
             {GoalType::Firework, 1, "how many may be there at once"},
             {GoalType::Firework, 1, "",
              [](LevelDesign& d) {
                  d.At({3, 8}).SpecialOnlyEntry = true;
              }},
             {GoalType::Firework, 1, "",
              [](LevelDesign& d) {
                  d.Settings.MysteryBagSettings = {{Match3::MysteryBagType::Firework, 1}};
              }},
             {GoalType::MysteryBag, 1, "how many may be there at once"},
             {GoalType::MysteryBag, 1, "", [](LevelDesign& d) { d.Settings.MaxConcurrentMysteryBags = 1; }},
             {GoalType::Orange, 9, "page \"Difficulty\"",
              [](LevelDesign& d) { SetWeight(d.Settings, BlockColor::Orange, 0); }},
             {GoalType::Orange, 9, "", // its fruit grows there
              [](LevelDesign& d) {
                  SetWeight(d.Settings, BlockColor::Orange, 0);
                  d.At({3, 3}).Kind = TileKind::Growing;
              }},
             {GoalType::Bunny, 2, "only 1",
              [](LevelDesign& d) {
                  d.At({3, 3}).Bunny = d.At({4, 3}).Bunny = true; // the second one's grass was taken away
                  d.At({3, 3}).Blockers.emplace_back().BlockerType = BlockerType::TallGrass;
              }},
             {GoalType::Booster_4, 3, ""},
         }) {
        LevelDesign design = Filled(c.Goal, c.Needed);
        c.Change(design);
        std::string says = RefusalOf(design);
        EXPECT_TRUE(*c.Says ? says.find(c.Says) != std::string::npos : says.empty())
            << Match3::KindOf(c.Goal).Name << ": " << says;
    }
    LevelDesign few = Filled(GoalType::Green, 2);
    for (auto [column, color] : {std::pair{3, BlockColor::Green}, {4, BlockColor::Red}}) {
        few.At({column, 3}).AnyColor.reset();
        few.At({column, 3}).Block = Match3::BlockInternal(BlockType::ColorBlock, true, 0, color);
    }
    EXPECT_NE(RefusalOf(few).find("only 1"), std::string::npos);
    few.Settings.Goals[0].Needed = 1;
    EXPECT_EQ(RefusalOf(few), "");
}

TEST(Winning, GnomesLieBelowGrass) {
    LevelDesign design = Filled(GoalType::Hidden, 1);
    design.Layouts = {{{{{2, 2}, {3, 2}}}}, {{{{4, 5}, {4, 6}}}}};
    design.At({2, 2}).Grass = 1;
    EXPECT_NE(RefusalOf(design).find("column 5, row 6 in layout 2 has no grass"), std::string::npos)
        << RefusalOf(design);
    design.At({4, 6}).Stone = 1;
    EXPECT_EQ(RefusalOf(design), "");
    design.Settings.Goals[0].Needed = 2;
    design.Layouts = {{{{{2, 2}, {3, 2}}, {{2, 2}, {3, 2}}}}}; // one upon the other
    EXPECT_NE(RefusalOf(design).find("Only 1 of 2"), std::string::npos) << RefusalOf(design);
    design.Layouts.insert(design.Layouts.begin(), {{{{2, 2}, {3, 2}}, {{4, 5}, {4, 6}}}});
    EXPECT_NE(RefusalOf(design).find("Only 1 of 2 gnomes have room in layout 2"), std::string::npos)
        << RefusalOf(design);
}

// Water keeps new pieces from a column, unless they come in below it or from beside.
TEST(Winning, WaterPartsAColumn) {
    struct Case {
        const char* Board; // rows from the top; ~ water, _ a hole, v an entry, o a lily pad
        const char* Says;
    };
    for (const Case& c : {Case{"vvv/~~~/...", "column 1, row 2"},
                          {"vvv/.~~/...", "column 3, row 2"},
                          {"vvv/~~./...", "column 1, row 2"},
                          {"vvv/.~./...", ""},
                          {"vvv/_~./...", ""},
                          {"vvv/.~_/...", ""},
                          {"vvv/_~_/...", "column 2, row 2"},
                          {"vvv/_o_/...", ""},
                          {"vvv/_~_/.v.", ""},
                          {"vvv/_~_/._.", ""}}) {
        LevelDesign design;
        const std::vector<std::string> rows = Split(c.Board, '/');
        for (int x = 0; x < 3; ++x)
            for (int y = 0; y < 3; ++y) {
                LevelEditorTile& tile = design.At({x, 2 - y});
                const char sign = rows[std::size_t(y)][std::size_t(x)];
                tile.Kind = sign == '_'                  ? TileKind::None
                            : sign == '~' || sign == 'o' ? TileKind::Water
                                                         : TileKind::Block;
                tile.LilyPad = sign == 'o';
                tile.Entry = sign == 'v';
            }
        const std::string said = WhatWaterParts(design);
        EXPECT_TRUE(*c.Says ? said.find(c.Says) != said.npos : said.empty()) << c.Board << ": " << said;
    }
}

TEST(Winning, TheBestMovesTryEachLevel) {
    for (auto [needed, won] : {std::pair{1, true}, {500, false}}) {
        LevelDesign design = Filled(GoalType::Red, needed);
        design.Settings.AmountOfMoves = 2;
        Match3::LevelView level = WriteDesign(design, true);
        ASSERT_TRUE(ChooseDifficulty(level, Match3::DifficultyLevel::Medium));
        EXPECT_EQ(IsEverWon(level), won) << needed;
    }
}
