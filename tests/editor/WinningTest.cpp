/*
 * Checks how the editor judges whether a level can be won, from a plain refusal to a trial with
 * the best moves. Boards are built in code or drawn as text, changed by one small step, then
 * handed to the checks, and the sentence that comes back is searched for a telling phrase. An
 * empty sentence means there is nothing to object to. Points count from 0 at the bottom left,
 * while the sentences count columns and rows from 1, so {4, 5} is read as "column 5, row 6".
 */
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

// Turns the exception into text, so that a test can compare both outcomes in one way: "" when
// ValidateWinnable returns, the message when it throws a Refusal. Any exception that is not a
// Refusal passes through to the caller.
std::string RefusalOf(const LevelDesign& design) {
    try {
        ValidateWinnable(design);
        return "";
    } catch (const Refusal& refusal) {
        return refusal.Says.Message;
    }
}

// The common start of the goal cases: one goal, new settings and a board already filled, so that a
// refusal is about the goal and not about missing pieces.
LevelDesign Filled(GoalType goal, int needed) {
    LevelDesign design = LevelDesign::Full();
    design.Settings = NewSettings();
    design.Settings.Goals = {{goal, needed}};
    Painter::FillEmptyGridWithQuestionMark(design);
    return design;
}

// Rows from the top; ~ water, _ a hole, v an entry, o a lily pad, # a rock.
LevelDesign Drawn(const char* board) {
    LevelDesign design;
    // The first row sets the width, so each row after it must be at least as long, or the lookup
    // below reads past its end.
    const std::vector<std::string> rows = Split(board, '/');
    for (int x = 0; x < int(rows[0].size()); ++x)
        for (int y = 0; y < int(rows.size()); ++y) {
            // Text runs from the top down but y grows upwards, hence the flip: in a drawing of
            // three rows the first line lands on y = 2 and the last on y = 0.
            LevelEditorTile& tile = design.At({x, int(rows.size()) - 1 - y});
            const char sign = rows[std::size_t(y)][std::size_t(x)];
            // A lily pad lies on water, so 'o' makes a water tile too. Signs without a branch of
            // their own, such as '.', 'v' and '#', become plain block tiles.
            tile.Kind = sign == '_'                  ? TileKind::None
                        : sign == '~' || sign == 'o' ? TileKind::Water
                                                     : TileKind::Block;
            tile.LilyPad = sign == 'o';
            tile.Entry = sign == 'v';
            if (sign == '#') {
                tile.Blockers.emplace_back().BlockerType = BlockerType::Rock;
                tile.Blockers.back().Layers = 1;
            }
        }
    return design;
}

}

TEST(Winning, TheShippedLevelsCanBeWon) {
    // The try stands inside the loop, so a level that cannot be read is passed over and the ones
    // after it still get their turn.
    for (const std::string& id : LevelFolder("assets/levels").Order())
        try {
            const Match3::LevelView level = Match3::ReadLevelText(ReadFile("assets/levels/" + id + ".json"));
            LevelDesign design = ReadDesign(level);
            CompleteSettings(design.Settings);
            if (const std::string problem = RefusalOf(design); !problem.empty())
                ExpectSound("levels", {WithLine("assets/levels", id + ".json: Goals: " + problem)});
            // Asks the level as it was read, not the completed design. These cells are printed
            // with the point's own numbers, counted from 0.
            for (Point at : CellsThatStayEmpty(level))
                ExpectSound("levels",
                            {WithLine("assets/levels",
                                      Format("{0}.json: Cell ({1}, {2}) stays empty for good once it is "
                                             "cleared: nothing can fall into it. It needs an entry, a "
                                             "way from above, or to be a hole",
                                             id, at.X, at.Y))});
        } catch (const Error&) { // an empty place, or what another test names
        }
}

TEST(Winning, SaysWhatNobodyCanWin) {
    // Full but never filled: the refusal has to point to "Fill ?", the step that Filled takes for
    // the other cases.
    LevelDesign empty = LevelDesign::Full();
    empty.Settings = NewSettings();
    EXPECT_NE(RefusalOf(empty).find("\"Fill ?\""), std::string::npos);

    struct Case {
        GoalType Goal;
        int Needed;
        const char* Says; // "": it can be won, as far as anybody can tell
        void (*Change)(LevelDesign&) = [](LevelDesign&) {};
    };
    // Only the first entry names its type; the braces after it are read as the same type. An entry
    // without a function keeps the default Change, which does nothing.
    for (const Case& c : {
             Case{GoalType::Red, 9, ""},
             {GoalType::Green, 9, "page \"Difficulty\""}, // its weight is 0 in a new level
             {GoalType::Green, 9, "", [](LevelDesign& d) { SetWeight(d.Settings, BlockColor::Green, 5); }},
             {GoalType::Green, 9, "",
              [](LevelDesign& d) {
                  // A bag of the right kind can stand in for a colour of weight 0, but it needs
                  // both lines: the kind, and room for at least one bag at once.
                  d.Settings.MysteryBagSettings = {{Match3::MysteryBagType::Green, 1}};
                  d.Settings.MaxConcurrentMysteryBags = 1;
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
                  // The number at once is not raised here either, yet the message must speak of
                  // the exit.
                  for (auto& tile : d.Tiles())
                      tile.Exit = false;
              }},
             {GoalType::Butterfly, 1, "Paint an entry",
              [](LevelDesign& d) { d.Settings.MaxConcurrentButterflies = 1; }},
             {GoalType::Butterfly, 1, "",
              [](LevelDesign& d) {
                  // One butterfly already on the board is enough for a goal of 1, with neither an
                  // entry nor a number at once.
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
                  // A bag painted on the board counts by itself, so MaxConcurrentMysteryBags is
                  // left alone here, unlike in the cases where bags have to come in later.
                  d.At({3, 3}).AnyColor = BlockType::MysteryBag;
              }},
             {GoalType::Firework, 1, "how many may be there at once"},
             {GoalType::Firework, 1, "",
              [](LevelDesign& d) {
                  d.At({3, 8}).SpecialOnlyEntry = true;
              }},
             {GoalType::Firework, 1, "how many may be there at once", // there are no bags
              [](LevelDesign& d) {
                  d.Settings.MysteryBagSettings = {{Match3::MysteryBagType::Firework, 1}};
              }},
             {GoalType::Firework, 1, "",
              [](LevelDesign& d) {
                  d.Settings.MysteryBagSettings = {{Match3::MysteryBagType::Firework, 1}};
                  d.Settings.MaxConcurrentMysteryBags = 1;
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
                  // Both tiles carry the Bunny flag, but only {3, 3} has tall grass over it. The
                  // flag alone does not count, which leaves 1 of the 2 needed.
                  d.At({3, 3}).Bunny = d.At({4, 3}).Bunny = true; // the second one's grass was taken away
                  d.At({3, 3}).Blockers.emplace_back().BlockerType = BlockerType::TallGrass;
              }},
             {GoalType::Booster_4, 3, ""},
         }) {
        LevelDesign design = Filled(c.Goal, c.Needed);
        c.Change(design);
        std::string says = RefusalOf(design);
        // Looks at the first character of Says: if there is none, the refusal must be empty;
        // otherwise the phrase may stand anywhere in it.
        EXPECT_TRUE(*c.Says ? says.find(c.Says) != std::string::npos : says.empty())
            << Match3::KindOf(c.Goal).Name << ": " << says;
    }
    // Green has weight 0 in new settings, so question marks bring none and only fixed pieces
    // count. One green and one red are laid down: a goal of 2 is refused with "only 1", a goal of
    // 1 passes.
    LevelDesign few = Filled(GoalType::Green, 2);
    for (auto [column, color] : {std::pair{3, BlockColor::Green}, {4, BlockColor::Red}}) {
        // Takes the question mark away first, so that the tile holds nothing but the fixed piece
        // set next.
        few.At({column, 3}).AnyColor.reset();
        few.At({column, 3}).Block = Match3::BlockInternal(BlockType::ColorBlock, true, 0, color);
    }
    EXPECT_NE(RefusalOf(few).find("only 1"), std::string::npos);
    few.Settings.Goals[0].Needed = 1;
    EXPECT_EQ(RefusalOf(few), "");
}

TEST(Winning, GnomesLieBelowGrass) {
    LevelDesign design = Filled(GoalType::Hidden, 1);
    // Two layouts with one gnome each, and each gnome covers two cells.
    design.Layouts = {{{{{2, 2}, {3, 2}}}}, {{{{4, 5}, {4, 6}}}}};
    design.At({2, 2}).Grass = 1;
    EXPECT_NE(RefusalOf(design).find("column 5, row 6 in layout 2 has no grass"), std::string::npos)
        << RefusalOf(design);
    // Stone serves as cover just like grass, and one covered cell of the two is enough: {3, 2} and
    // {4, 5} stay bare, yet nothing is refused.
    design.At({4, 6}).Stone = 1;
    EXPECT_EQ(RefusalOf(design), "");
    design.Settings.Goals[0].Needed = 2;
    design.Layouts = {{{{{2, 2}, {3, 2}}, {{2, 2}, {3, 2}}}}}; // one upon the other
    EXPECT_NE(RefusalOf(design).find("Only 1 of 2"), std::string::npos) << RefusalOf(design);
    // Puts a good layout in front, its two gnomes apart and both partly covered. The bad one moves
    // to second place and must still be found, under its new number.
    design.Layouts.insert(design.Layouts.begin(), {{{{2, 2}, {3, 2}}, {{4, 5}, {4, 6}}}});
    EXPECT_NE(RefusalOf(design).find("Only 1 of 2 gnomes have room in layout 2"), std::string::npos)
        << RefusalOf(design);
}

// Water keeps new pieces from a column, unless they come in below it or from beside.
TEST(Winning, WaterPartsAColumn) {
    struct Case {
        const char *Board, *Says;
    };
    // A column is parted only if pieces have no way round. In "vvv/.~~/..." the second column is
    // fed from the open cell on its left, but the third has water beside it and is named. Holes at
    // the sides help nobody, a lily pad carries pieces over, and without a cell below the water
    // nothing is cut off.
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
        const LevelDesign design = Drawn(c.Board);
        const std::string said = WhatWaterParts(design);
        EXPECT_TRUE(*c.Says ? said.find(c.Says) != said.npos : said.empty()) << c.Board << ": " << said;
    }
}

TEST(Winning, SomeCellsStayEmpty) {
    struct Case {
        const char *Board, *Says;
        void (*Change)(LevelDesign&) = [](LevelDesign&) {};
    };
    // Cells are judged as if their rocks were already cleared, so "v#v/..." fails at the top
    // middle, which has no entry, while "vvv/#_#/..." passes.
    for (const Case& c : {
             Case{"vvv/...", ""},
             {"_v_/...", ""}, // from beside
             {"v.v/...", "column 2, row 2"},
             {"v#v/...", "column 2, row 2"}, // as soon as the rock has gone
             {"vvv/#_#/...", ""},
             {"vvv/___/.._", "column 1, row 1; column 2, row 1"},
             {"vvv/___/__.", "",
              [](LevelDesign& d) {
                  // The worm hole leads from the top left cell to the bottom right one, past the
                  // row of holes between them.
                  d.WormHoles = {{{0, 2}, {2, 0}}};
              }},
             {"vvvvvv/______/......", "column 3, row 1 and 3 more"},
             {"vvv/o~~/__.", "column 3, row 1"},
             {"vvv/o~~/__.", "",
              [](LevelDesign& d) {
                  // The stream runs through the whole middle row, so the lily pad drawn at its
                  // left end can get to the third column, above the only cell at the bottom.
                  d.Streams = {{{0, 1}, {1, 1}, {2, 1}}};
              }},
             {"#../...", ""}, // a puzzle: nothing comes in at all
         }) {
        LevelDesign design = Drawn(c.Board);
        design.Settings = NewSettings();
        c.Change(design);
        const std::string said = WhatStaysEmpty(design);
        EXPECT_TRUE(*c.Says ? said.find(c.Says) != said.npos : said.empty()) << c.Board << ": " << said;
    }
}

// Each is won as soon as somebody does what is said.
TEST(Winning, SaysWhatWouldHelp) {
    struct Case {
        const char *Name, *Says;
        LevelDesign (*Make)();
    };
    // Static, because the cases below are turned into plain function pointers and so cannot
    // capture anything; a static local can be used without capturing it.
    static auto make = [](const char* board, GoalType goal, int needed, int moves) {
        LevelDesign design = Drawn(board);
        design.Settings = NewSettings();
        design.Settings.Goals = {{goal, needed}};
        design.Settings.AmountOfMoves = moves;
        Painter::FillEmptyGridWithQuestionMark(design);
        return design;
    };
    // A lock is kept in two places, as a blocker on the tile and as a point in Locks, and both are
    // filled here together.
    static auto lock = [](LevelDesign& design, Point at) {
        design.At(at).Blockers.emplace_back().BlockerType = BlockerType::Lock;
        design.At(at).Blockers.back().Layers = 1;
        design.Locks.push_back(at);
    };
    for (const Case& c : {
             Case{"too few moves", "need more moves",
                  [] { return make("vvvvvv/....../....../......", GoalType::Red, 40, 5); }},
             {"and a lock that nobody needs to open", "need more moves",
              [] {
                  LevelDesign design = make("vvvvvv/....../....../......", GoalType::Red, 40, 5);
                  // The lock lies in a corner and the goal is only red pieces, so the advice must
                  // stay with the moves: 40 pieces in 5 moves.
                  lock(design, {0, 0});
                  return design;
              }},
             {"a gnome under locks", "The locks need 2 keys, but 0 lie on the board",
              [] {
                  LevelDesign design = make("vvvvvv/....../....../......", GoalType::Hidden, 1, 15);
                  design.Layouts = {{{{{2, 1}, {3, 1}}}}};
                  for (Point at : {Point{2, 1}, {3, 1}}) {
                      design.At(at).Grass = 1;
                      lock(design, at);
                  }
                  return design;
              }},
             {"ice that new pieces never reach", "The water at column 1, row 5",
              [] {
                  LevelDesign design =
                      make("vvvvvv/....../~~~~~~/....../....../....../......", GoalType::Ice, 24, 20);
                  // Covers the 6 columns and 4 rows below the water, which makes the 24 pieces of
                  // ice the goal asks for. The water is the third of seven rows, so y = 4, or "row
                  // 5" in the message.
                  for (Point at : Painter::Rectangle({0, 0}, {5, 3}))
                      design.At(at).Ice = 2;
                  return design;
              }},
             {"water that keeps nobody from anything", "There may be",
              [] { return make("vvvvvv/....../~~~~~~/......", GoalType::Blue, 9999, 3); }},
         }) {
        const LevelDesign design = c.Make();
        // Makes sure that the level really is lost before asking for advice; 0 is the index of the
        // first layout, the same one that WhatWouldHelp is given next.
        ASSERT_EQ(FindNeverWon(design, Match3::DifficultyLevel::Medium), 0) << c.Name;
        const std::string says = WhatWouldHelp(design, 0, Match3::DifficultyLevel::Medium);
        EXPECT_NE(says.find(c.Says), std::string::npos) << c.Name << ": " << says;
    }
}

// FindNeverWon answers with the index of a layout that was never won, or with nothing if there is
// none. So 0 is a finding here and not a success.
TEST(Winning, TheBestMovesTryEachLayoutAsPlayersGetIt) {
    using Match3::DifficultyLevel;
    LevelDesign plain = Filled(GoalType::Red, 1);
    plain.Settings.AmountOfMoves = 2;
    EXPECT_EQ(FindNeverWon(plain, DifficultyLevel::Medium), std::nullopt);
    plain.Settings.Goals[0].Needed = 500;
    EXPECT_EQ(FindNeverWon(plain, DifficultyLevel::Medium), 0);

    LevelDesign lucky = Filled(GoalType::Red, 60);
    lucky.Settings.AmountOfMoves = 4;
    // Only the easiest difficulty gets the full chance of 100, the others get 0. The same 60
    // pieces in 4 moves are then within reach on one and out of reach on the other, which shows
    // that the difficulty asked for is the one played.
    for (Match3::DifficultySettingsView& each : lucky.Settings.Difficulties)
        each.AutoMatchChanceLow = each.DifficultyLevel == DifficultyLevel::SuperEasy ? 100 : 0;
    EXPECT_EQ(FindNeverWon(lucky, DifficultyLevel::SuperEasy), std::nullopt);
    EXPECT_EQ(FindNeverWon(lucky, DifficultyLevel::Medium), 0);

    LevelDesign hidden = Filled(GoalType::Hidden, 1);
    hidden.Settings.AmountOfMoves = 8;
    hidden.Layouts = {{{{{2, 2}, {3, 2}}}}, {{{{6, 2}, {7, 2}}}}};
    // Grass over both gnomes lets either layout be won at first. The locks added later touch only
    // the second, so the answer has to change from nothing to 1.
    for (Point at : {Point{2, 2}, {3, 2}, {6, 2}, {7, 2}})
        hidden.At(at).Grass = 1;
    EXPECT_EQ(FindNeverWon(hidden, DifficultyLevel::Medium), std::nullopt);
    for (Point at : {Point{6, 2}, {7, 2}}) { // and there is no key
        hidden.At(at).Blockers.emplace_back().BlockerType = BlockerType::Lock;
        hidden.At(at).Blockers.back().Layers = 1;
        hidden.Locks.push_back(at);
    }
    EXPECT_EQ(FindNeverWon(hidden, DifficultyLevel::Medium), 1);
    // Trying out the second layout must leave the design's own choice of layout as it was.
    EXPECT_EQ(hidden.ActiveLayout, 0) << "the other one lies on the table";
}
