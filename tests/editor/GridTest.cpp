/*
 * Paints, reads and writes level designs and compares the outcome with expected words. A LevelView
 * becomes a LevelDesign through ReadDesign, is changed by brush strokes on a PaintedTable, and
 * goes back through WriteDesign or, at the end, on to BuildLevel. Brush and design stay on the
 * table between strokes, so the order of calls within a test matters: a path needs its finishing
 * call, and what a refused stroke left in Said is read before the next one. Cells are given as {x,
 * y} with y growing upwards, so things fall from row 8 to row 0.
 */
#include "editor/grid/CellContents.h"
#include "editor/grid/DesignMapping.h"
#include "editor/grid/GridPaths.h"
#include "editor/grid/LayerFilter.h"
#include "editor/grid/Painting.h"
#include "editor/grid/Validation.h"
#include "match3/model/LevelBuilder.h"
#include "player/LevelRecords.h"
#include "tests/KeptText.h"
#include "tests/editor/PaintedTable.h"
#include "tests/match3/model/AnyLevel.h"

#include "base/Json.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

using namespace ORVO;
using namespace ORVO::LevelEditor;
using Match3::LevelView;

namespace {

// Each cell's words, in any order.
std::map<std::pair<int, int>, std::set<std::string>> CellsOf(const std::vector<Match3::TileLayout>& board) {
    std::map<std::pair<int, int>, std::set<std::string>> cells;
    // The bare word Brown is taken as Brown_1, so both spellings compare equal. A cell without
    // words gets no entry in the map, which the comparison of sizes in ExpectSame builds on.
    for (const Match3::TileLayout& cell : board)
        for (const std::string& word : cell.Layouts)
            cells[{cell.Location.X, cell.Location.Y}].insert(word == "Brown" ? "Brown_1" : word);
    return cells;
}

// The level before may keep its board in Layout or in the first of its Layouts; the one after
// needs Layouts, or at(0) throws. The boards are compared cell by cell and all the rest as JSON
// text.
void ExpectSame(const LevelView& before, const LevelView& after, const std::string& name) {
    const auto& board = before.Layouts.empty() ? before.Layout : before.Layouts[0].Grid;
    auto wanted = CellsOf(board), got = CellsOf(after.Layouts.at(0).Grid);
    // A cell missing from got is inserted here as an empty set and fails, since words is never
    // empty. The sizes compared afterwards therefore catch the opposite case, cells that got has
    // too many.
    for (const auto& [cell, words] : wanted)
        EXPECT_EQ(got[cell], words) << name << ", cell " << cell.first << ", " << cell.second;
    EXPECT_EQ(got.size(), wanted.size()) << name;
    // Takes the level by value, so clearing the boards leaves the caller's level whole.
    auto settings = [](LevelView level) {
        level.Layout.clear();
        level.Layouts.clear();
        return ToJson(level).Dump();
    };
    EXPECT_EQ(settings(after), settings(before)) << name;
}

// Mowers and locks are numbered by their places in a list: each of them once, and none that has gone.
bool AreNumbered(const LevelDesign& design) {
    // The count is compared with a bool that turns into 0 or 1. A lock listed twice gives 2
    // against 1 and fails, and so does a place in the list whose tile has no lock, with 1 against
    // 0.
    for (const LevelEditorTile& tile : design.Tiles())
        if (std::ranges::count(design.LawnMowers, tile.Location) !=
                (tile.Block && tile.Block->IsLawnMower()) ||
            std::ranges::count(design.Locks, tile.Location) != (tile.Find(BlockerType::Lock) != nullptr))
            return false;
    return true;
}

}

TEST(LevelDesign, GivesEveryLevelBackAsItWas) {
    std::map<std::string, LevelView> levels = Match3::OwnLevels();
    // Without a lower limit the loop would also pass with no levels at all.
    EXPECT_GE(levels.size(), 90u);
    for (const auto& [name, level] : levels)
        ExpectSame(level, WriteDesign(ReadDesign(level), false), name);
    for (int seed : Match3::Seeds(60)) {
        LevelView level = Match3::AnyLevel(seed);
        ExpectSame(level, WriteDesign(ReadDesign(level), false), "board " + std::to_string(seed));
    }
}

TEST(LevelDesign, MovesWithAllThatBelongsToIt) {
    int moved = 0;
    for (const auto& [name, level] : Match3::OwnLevels()) {
        LevelDesign design = ReadDesign(level);
        EXPECT_FALSE(design.Move(-1)) << name << " begins at the edge";
        // Move gives false once the design can't go further, which ends the loop. The level
        // written afterwards must equal the unmoved one, so paths, tutorial and numbers have to
        // move along with the tiles.
        while (design.Move(1))
            ++moved;
        ExpectSame(level, WriteDesign(design, false), name);
    }
    // Proves that the loop above had something to move, as a Move that refused every step would
    // otherwise pass.
    EXPECT_GT(moved, 100);
}

TEST(LevelDesign, IsWrittenFromTheCornerOfWhatIsUsed) {
    PaintedTable table;
    table.Design = {};
    // A design in which no cell is used has no corner to write from.
    EXPECT_THROW(WriteDesign(table.Design, true), Error);
    table.Take("None");
    // The cells {3, 2} to {3, 5} are used, so {3, 2} becomes {0, 0} in the written level and the
    // size is 1 by 4.
    for (int y = 2; y < 6; ++y)
        table.Press({3, y});
    Match3::Match3TutorialStepView step;
    // {5, 5} lies outside the column and is dropped, while {3, 2} is written as {0, 0}.
    step.Tiles = {{3, 2}, {5, 5}};
    step.Match = {true, {3, 2}, {3, 3}};
    table.Design.Settings.Tutorial = {{step, step}};
    // The first step's match runs from {3, 2} to {3, 3} and is written as {0, 0} to {0, 1}. This
    // one ends outside the used cells, so the whole match goes, not just its end.
    table.Design.Settings.Tutorial->Steps[1].Match = {true, {3, 2}, {5, 5}};
    LevelView level = WriteDesign(table.Design, true);
    EXPECT_EQ(level.LevelDimensions, (Point{1, 4})) << "one column is a level too";
    EXPECT_EQ(level.Layout.front().Layouts, std::vector<std::string>());
    EXPECT_EQ(level.Layout.back().Layouts, std::vector<std::string>{"Entry"});
    EXPECT_EQ(level.Tutorial->Steps[0].Tiles, (Cells{{0, 0}}));
    EXPECT_EQ(level.Tutorial->Steps[0].Match->To, (Point{0, 1}));
    EXPECT_FALSE(level.Tutorial->Steps[1].Match) << "it has lost an end";
    EXPECT_EQ(table.Design.Settings.Tutorial->Steps[0].Tiles.size(), 2u) << "the table keeps its own";
}

TEST(LevelDesign, ReachesAsFarAsAnythingThatWasPainted) {
    // One plain cell at {3, 3} and the tried kind at {4, 3} must give a level of 2 by 1. If a kind
    // didn't count as used, the width would be 1.
    for (const char* edge : {"None", "Water", "Tunnel", "Tunnel_Water", "Grower"}) {
        PaintedTable table;
        table.Design = {};
        table.Take("None").Press({3, 3});
        // In the first round the same brush is chosen twice, so the second choice starts from an
        // empty brush.
        table.Brush = {};
        table.Take(edge).Press({4, 3});
        EXPECT_EQ(WriteDesign(table.Design, true).LevelDimensions, (Point{2, 1})) << edge;
    }
}

TEST(LevelDesign, LeavesOutWhatCantBeRead) {
    LevelView level;
    // Four cells in one row. The entry at {40, -2} further down lies outside and is dropped
    // together with its gnome.
    level.LevelDimensions = {4, 1};
    level.Layout = {{{0, 0}, {"Red", "Box_", "Lock_2_", "Lock_1_0", "Nonsense_3", "Hidden_Object_x"}},
                    {{1, 0}, {"Box_1", "Box_Red_2", "Rope_Top_z", "Ice_-3", "Non_Start_Booster"}},
                    {{2, 0}, {"Booster_9"}},
                    {{3, 0}, {"Lawn_Mower_Red_0_10_3_Left"}},
                    {{40, -2}, {"Red", "Hidden_Object_1"}}};
    // One end lies at {0, 77}, off the board, and half a wormhole is not kept. The streams go as
    // well: one has its single cell outside, the other has no cells.
    level.WormHoles = {{{0, 0}, {0, 77}}};
    level.Streams = {{{{-1, 0}}}, {}};
    // Hidden_Object_x has no readable number and still counts as a gnome, numbered 0 when written.
    // The one outside the board would have made a second entry here.
    EXPECT_EQ(ReadDesign(level).HiddenObjects(), (std::vector<Cells>{{{0, 0}}}));
    LevelView read = WriteDesign(ReadDesign(level), true);
    // Lock_2_ lacks its number and gets 0, its place in the list of locks. Lock_1_0 names a second
    // lock in the same cell and isn't written, nor are Box_ without layers and the unknown word.
    EXPECT_EQ(read.Layout[0].Layouts, (std::vector<std::string>{"Red", "Lock_2_0", "Hidden_Object_0"}));
    // Two boxes may share a cell, while a rope with a letter for its layers and ice with a
    // negative number are left out.
    EXPECT_EQ(read.Layout[1].Layouts, (std::vector<std::string>{"Box_1", "Box_Red_2", "Non_Start_Booster"}));
    EXPECT_EQ(read.Layout[2].Layouts, std::vector<std::string>{"Booster_4"}) << "there is no stronger one";
    EXPECT_EQ(read.Layout[3].Layouts, std::vector<std::string>{"Lawn_Mower_Red_0_10_3_Left"});
    EXPECT_TRUE(read.WormHoles.empty() && read.Streams.empty());
}

// "Random" begins a level with the grid of another one.
TEST(LevelDesign, AGridIsTakenOverWithItsPaths) {
    LevelView level;
    level.LevelDimensions = {3, 1};
    level.Layout = {{{0, 0}, {"Water", "Lily_Pad", "Red"}},
                    {{1, 0}, {"Entry", "Wall_Top", "Box_2", "Grass_1"}},
                    {{2, 0}, {"Exit", "Blue"}}};
    level.Streams = {{{{0, 0}}}};
    level.WormHoles = {{{1, 0}, {2, 0}}};
    // With true the ground, the walls and the paths are read but not what lies on them: Red, Blue,
    // Box_2 and Grass_1 are gone from the written level, Water, Lily_Pad and Wall_Top are still
    // there.
    const LevelDesign grid = ReadDesign(level, true);
    EXPECT_EQ(grid.Streams, (std::vector<Cells>{{{0, 0}}}));
    EXPECT_EQ(grid.WormHoles.size(), 1u);
    const LevelView written = WriteDesign(grid, true);
    EXPECT_EQ(written.Layout[0].Layouts, (std::vector<std::string>{"Water", "Lily_Pad"}));
    EXPECT_EQ(written.Layout[1].Layouts, (std::vector<std::string>{"Entry", "Wall_Top"}));
}

TEST(GridPaths, LeadThroughWormholesAndOverWater) {
    LevelDesign design = LevelDesign::Full();
    // The path includes its start: rows 8 down to 0 make nine cells.
    EXPECT_EQ(GetPathBelow(design, {2, 8}).size(), 9u);
    design.At({2, 4}).Kind = TileKind::Water;
    // Open water ends the path in the cell above it, so it covers rows 8 to 5.
    EXPECT_EQ(GetPathBelow(design, {2, 8}).back(), (Point{2, 5}));
    // A stream over the water cell carries things across, and the path reaches the bottom again.
    design.Streams = {{{2, 4}}};
    EXPECT_EQ(GetPathBelow(design, {2, 8}).back(), (Point{2, 0}));
    design.WormHoles = {{{2, 0}, {7, 1}}};
    // From {2, 0} the way goes on at {7, 1} and falls one more cell to {7, 0}.
    EXPECT_EQ(GetPathBelow(design, {2, 8}).back(), (Point{7, 0}));
    // The same way backwards: at {7, 1} it turns into the wormhole to {2, 0} instead of climbing
    // on in column 7, then goes up to {2, 8}.
    EXPECT_EQ(GetPathAbove(design, {7, 0}).back(), (Point{2, 8}));
    // Whatever falls out at {2, 3} comes to {2, 0} again. The walk has to notice the circle and
    // throw, or it would never end.
    design.WormHoles = {{{2, 0}, {2, 3}}};
    EXPECT_THROW(GetPathBelow(design, {2, 8}), Error);
}

TEST(Painting, GoesThroughTheLayers) {
    PaintedTable table;
    // The words are what the cell shows after the first press, the second and so on, parted by
    // spaces. The last one in most rows is the first layer again, which shows that the layers go
    // round.
    struct Case {
        const char *brush, *words;
    };
    for (const Case& c : {
             Case{"Box", "Box_1 Box_2 Box_3 Box_4 Box_5 Box_6 Box_1"},
             {"Box_Blue", "Box_Blue_1 Box_Blue_2 Box_Blue_3 Box_Blue_1"},
             {"Booster", "Booster_1 Booster_2 Booster_3 Booster_4 Booster_1"},
             {"Ivy", "Ivy_1 Ivy_2 Ivy_1 Ivy_2"},
             {"Rope_Left", "Rope_Left_1 Rope_Left_2 Rope_Left_3 Rope_Left_1"},
             {"Brown", "Brown_1 Brown_2 Brown_1"},
             {"Lawn_Mower_Red",
              "Lawn_Mower_Red_0_10_0_Top Lawn_Mower_Red_0_10_0_Right Lawn_Mower_Red_0_10_0_Bottom"},
         }) {
        // One table serves all the cases, so board and brush are both set back, or layers of the
        // last case would be counted on.
        table.Design = LevelDesign::Full();
        table.Brush = {};
        table.Take(c.brush);
        for (const std::string& word : Split(c.words, ' ')) {
            table.Press({4, 4});
            EXPECT_EQ(table.Words({4, 4}), word) << c.brush;
        }
        // One erasing takes away all layers at once, not just the top one.
        table.Erase({4, 4});
        EXPECT_EQ(table.Words({4, 4}), "") << c.brush;
    }
    // Two presses at {4, 4} bring the box to its second layer, and the drag lays that one at {7,
    // 4} instead of beginning with Box_1.
    table.Take("Box").Press({4, 4}).Press({4, 4}).Drag({6, 4}, {7, 4});
    EXPECT_EQ(table.Words({7, 4}), "Box_2") << "a drag goes on with what it began with";
    // Were each cell of a drag treated like a press, the Box_2 at {7, 4} would go up to Box_3
    // here.
    table.Drag({8, 4}, {7, 4});
    EXPECT_EQ(table.Words({7, 4}), "Box_2") << "also over what is there already";
    // A second press would turn the mower from Top to Right, but dragging over it leaves it as it
    // is.
    table.Take("Lawn_Mower_Red").Press({1, 1}).Drag({2, 1}, {1, 1});
    EXPECT_EQ(table.Words({1, 1}), "Lawn_Mower_Red_0_10_0_Top") << "nothing turns in passing";
    table.Take("Dirt").Press({1, 6}).Press({2, 6});
    table.Take("Mushroom").Press({1, 6}).Press({2, 6});
    EXPECT_EQ(table.Words({2, 6}), "Mushroom_1") << "it has layers of its own";
}

TEST(Painting, KeepsWhatBelongsTogether) {
    struct Case {
        const char* name;
        std::vector<const char*> brushes; // one press each
        const char* words;
    };
    // All brushes of a case press the same cell one after the other, so a row tells what a later
    // brush removes, keeps or fails to place. Red over Key_Purple replaces the key, for example,
    // but Purple over it changes nothing.
    for (const Case& c : {
             Case{"a key keeps its colour", {"Key_Purple", "Purple"}, "Key_Purple"},
             {"another piece takes its place", {"Key_Purple", "Red"}, "Red"},
             {"a piece of any colour too", {"Red", "Color"}, "Color"},
             {"honey covers everything", {"Red", "Box", "Chain", "Honey"}, "Red Honey_1"},
             {"and makes room for a box", {"Honey", "Box"}, "Box_1"},
             {"ice needs something to lie on", {"Ice"}, ""},
             {"also of any colour", {"Color", "Ice"}, "Color Ice_1"},
             {"and stays when that is chosen", {"Color", "Ice", "Red"}, "Red Ice_1"},
             {"a bunny needs its grass", {"Bunny", "TallGrass", "Bunny"}, "Bunny TallGrass_1"},
             {"one thing an edge", {"Wall_Top", "Rope_Top"}, "Rope_Top_1"},
             {"one kind of entry, and a butterfly's",
              {"Entry", "Special_Entry", "Butterfly_Entry"},
              "Special_Entry Butterfly_Entry"},
             {"water drowns all", {"Red", "Box", "Grass", "Water"}, "Water"},
             {"a pad carries", {"Water", "LilyPad", "Red"}, "Water Lily_Pad Red"},
             {"a bridge has nothing on it", {"Red", "Tunnel_Water"}, "Tunnel_Water"},
             {"and is gone under a boom box", {"Tunnel", "Boom_Box"}, "Boom_Box_0"},
             {"a grower", {"Red", "Grass", "Grower"}, "Growing_0"},
             {"grows no more", {"Grower", "Red"}, "Red"},
         }) {
        // A new table for each case, so nothing on the board or in the brush comes from the case
        // before.
        PaintedTable table;
        for (const char* brush : c.brushes) {
            table.Take(brush);
            table.Press({4, 4});
        }
        EXPECT_EQ(table.Words({4, 4}), c.words) << c.name;
    }
    PaintedTable table;
    table.Take("TallGrass").Press({4, 4});
    // Put into the tile directly, so that ice meets tall grass and a piece in one cell. The grass
    // has to give way and the piece has to stay.
    table.Design.At({4, 4}).AnyColor = BlockType::ColorBlock; // some levels have a piece in it
    table.Take("Ice").Press({4, 4});
    EXPECT_EQ(table.Words({4, 4}), "Color Ice_1");
}

TEST(Painting, LeavesAloneWhatTheBrushIsNotFor) {
    PaintedTable table;
    table.Take("Lock");
    // The third press hits the first lock again. It adds a layer, hence Lock_2_0, but no second
    // entry to the list, and the number stays 0 because the order does.
    for (Point at : {Point{1, 1}, {2, 1}, {1, 1}})
        table.Press(at);
    EXPECT_EQ(table.Design.Locks, (Cells{{1, 1}, {2, 1}})) << "keys open them in this order";
    EXPECT_EQ(table.Words({1, 1}), "Lock_2_0");
    table.Take("Boom_Box");
    // From {4, 4} to {5, 4} is a slip of one cell. Treated like two presses it would leave two
    // boxes.
    table.Drag({4, 4}, {5, 4});
    EXPECT_EQ(table.Design.BoomBoxes.size(), 1u) << "a hand is never quite still";
    // A reference into the design, so it shows what later presses do to the colours. It holds as
    // long as the settings are not replaced.
    std::vector<BlockColor>& colors = table.Design.Settings.BoomBoxColors;
    EXPECT_GE(colors.size(), 2u) << "or nobody could ever fill it";
    // The first box filled in colours by itself. Once the list has been set by hand, the second
    // box at {8, 4} must not touch it.
    colors = {BlockColor::Green, BlockColor::Red};
    table.Press({8, 4});
    EXPECT_EQ(colors, (std::vector{BlockColor::Green, BlockColor::Red})) << "the designer has chosen";
    table.Take("Grower");
    table.Press({8, 8});
    // Erasing removes what the chosen brush paints, and a grower isn't water.
    table.Take("Water");
    table.Erase({8, 8});
    EXPECT_TRUE(table.Design.At({8, 8}).IsGrower());
    table.Take("Color").Press({10, 1});
    // Set without Select, which begins with Key_Purple. A key of any colour must not be mistaken
    // for the piece of any colour that lies there.
    table.Brush.Type = ObjectTypeNamed("Key_Color"); // of any colour, too
    table.Erase({10, 1});
    EXPECT_EQ(table.Words({10, 1}), "Color");
}

// Of what covers several cells, or has a number: the others stay as if it had never been there.
TEST(Painting, TakesAwayOnlyTheOneThatIsPressed) {
    // Reach is the way from the pressed cell to the end of the drag, and stays zero for what takes
    // one press. Row is where the drag begins: the wormhole starts at the bottom in row 0 and,
    // with its reach of {1, 8}, ends at the top of the next column.
    struct Case {
        const char* Brush;
        Point Reach = {};
        int Row = 4;
    };
    for (const Case& c : {Case{"Boom_Box"},
                          {"Lock"},
                          {"Lawn_Mower_Red"},
                          {"TableCloth_Red", {1, 1}},
                          {"Biscuit", {1, 0}},
                          {"GardenHose", {1, 0}},
                          {"WormHole", {1, 8}, 0}}) {
        // Builds a table from nothing with one object in each of the given columns, so that two
        // boards painted in different ways can be compared.
        auto paint = [&](std::initializer_list<int> columns) {
            PaintedTable table;
            for (LevelEditorTile& tile : table.Design.Tiles())
                tile.Entry = tile.Exit = false; // they make room for a wormhole
            for (int x : columns) {
                table.Brush = {};
                table.Take(c.Brush).Drag({x, c.Row}, Point{x, c.Row} + c.Reach).FinishPath();
            }
            return table;
        };
        // Compares the written text instead of the tiles, so that lists and numbers count as well.
        auto written = [](const PaintedTable& table) { return ToJson(WriteUnfinished(table.Design)).Dump(); };
        PaintedTable table = paint({0, 4, 8});
        // Shows that the middle object was really painted. Otherwise the comparison after the
        // erasing would hold without anything having been erased.
        EXPECT_NE(written(table), written(paint({0, 8}))) << c.Brush;
        table.Brush = {};
        table.Take(c.Brush).Erase({4, c.Row});
        // The numbers have to close up: of the three locks numbered 0, 1 and 2 the middle one
        // goes, and the one in column 8 must then read 1, as if two had been painted.
        EXPECT_EQ(written(table), written(paint({0, 8}))) << c.Brush;
    }
}

TEST(Painting, KeepsEntriesAboveAndExitsBelow) {
    PaintedTable table;
    // Set first because the expected words below contain Exit, which goes with a goal of falling
    // things.
    table.Design.Settings.Goals = {{Match3::GoalType::Falling, 1}};
    table.Take("None");
    // With the brush None a press makes a cell part of the board and erasing takes it out. The
    // entry then moves down to {0, 7} and the exit up to {0, 1}.
    table.Erase({0, 8});
    table.Erase({0, 0});
    EXPECT_EQ(table.Words({0, 7}) + "/" + table.Words({0, 1}), "Entry/Exit");
    // The cell is back, so the entry returns to the top and {0, 7} must lose the one it had.
    table.Press({0, 8});
    EXPECT_EQ(table.Words({0, 8}) + "/" + table.Words({0, 7}), "Entry/");
    // One end is an entry and the other an exit. A grower pushes out either word, and erasing it
    // has to bring back the same word as before.
    for (Point end : {Point{2, 8}, {2, 0}}) {
        const std::string before = table.Words(end);
        table.Brush = {};
        table.Take("Grower").Press(end);
        EXPECT_EQ(table.Words(end), "Growing_0") << "its fruit doesn't fall in";
        table.Erase(end);
        EXPECT_EQ(table.Words(end), before);
    }
    table.Brush = {};
    // After {6, 8} is gone the grower is the topmost cell of its column, and still gets no entry.
    table.Take("Grower").Press({6, 7});
    table.Take("None").Erase({6, 8});
    EXPECT_EQ(table.Words({6, 7}), "Growing_0");
    // Water, unlike a grower, takes over the entry or exit when it becomes the end of its column.
    table.Take("Water").Press({4, 7}).Press({4, 1});
    table.Brush = {};
    table.Take("None").Erase({4, 8}).Erase({4, 0});
    EXPECT_EQ(table.Words({4, 7}) + "/" + table.Words({4, 1}), "Entry Water/Exit Water");
    // It would count for the whole level, also where nothing can come in.
    table.Take("Special_Entry");
    table.Press({5, 5});
    table.Take("Tunnel_Water");
    table.Press({5, 5});
    // The tunnel was painted over the special entry. Erasing with the entry's brush must leave the
    // tunnel in place and no trace of the entry.
    table.Take("Special_Entry");
    table.Erase({5, 5});
    EXPECT_EQ(table.Words({5, 5}), "Tunnel_Water");
}

TEST(Painting, DrawsCookiesAndCloths) {
    PaintedTable table;
    table.Take("Biscuit");
    // 4 by 2 cells, one of the cookie shapes. Of the two drags after it the first is 3 by 2 and
    // the second 2 by 2, touching this cookie at {2, 2}, so one cookie remains.
    table.Drag({2, 2}, {5, 3});
    table.Drag({8, 2}, {10, 3}); // no cookie has this shape
    table.Drag({1, 1}, {2, 2});
    EXPECT_EQ(table.Design.HiddenObjects().size(), 1u);
    EXPECT_EQ(table.Words({5, 3}), "Hidden_Object_0");
    // Erasing any cell of a cookie takes all of it, which is why the far cell {5, 3} is looked at.
    table.Erase({3, 3});
    EXPECT_EQ(table.Words({5, 3}), "");

    table.Take("TableCloth_Color");
    table.Drag({2, 2}, {4, 4});
    EXPECT_EQ(table.Words({3, 3}), "TableCloth_0_0_20");
    // The wish to ask for an amount is kept in the Painter, so the test makes its own to look at
    // it. The one beside the cloth is a second Painter, as the first still holds {3, 3}.
    Painter painter(table.Design, table.Brush);
    painter.Press({3, 3}, PaintButton::Middle);
    EXPECT_EQ(painter.AsksForAmount, (Point{3, 3}));
    Painter beside(table.Design, table.Brush);
    beside.Press({8, 8}, PaintButton::Middle);
    EXPECT_FALSE(beside.AsksForAmount) << "there is none";

    // What was refused before says nothing about the next press.
    auto click = [&table](Point at, PaintButton button = PaintButton::Left) {
        table.Press(at, button).Do([](Painter& painter) { painter.Release(); });
    };
    // The drag ends at {4, 4}, a corner of the first cloth, and is refused. The click inside that
    // cloth must nevertheless ask for its amount.
    table.Drag({6, 6}, {4, 4});
    EXPECT_EQ(table.Design.TableCloths.size(), 1u);
    click({3, 3});
    EXPECT_TRUE(table.AsksHowMany);
    // Refused once more, then another brush is taken. Its cookie of 1 by 2 cells must be drawn,
    // and the next one is refused because both would cover {1, 4}.
    table.Drag({6, 6}, {4, 4});
    table.Take("Biscuit").Drag({1, 4}, {1, 5});
    table.Drag({0, 4}, {1, 4});
    EXPECT_EQ(table.Design.HiddenObjects().size(), 1u);
    // The right button removes the cookie that was in the way. The cookie refused just before must
    // not be laid down now that there is room.
    click({1, 4}, PaintButton::Right);
    EXPECT_EQ(table.Design.HiddenObjects().size(), 0u) << "none comes in its place";
    table.Drag({1, 4}, {1, 5}).Drag({0, 4}, {1, 4});
    // The refused drag belonged to the cookie brush, so after the change of brush a single click
    // must not finish it as a cloth.
    table.Take("TableCloth_Color");
    click({8, 6});
    EXPECT_EQ(table.Design.TableCloths.size(), 1u) << "one press draws no cloth";
}

TEST(Painting, RefusesWhatCantBePlayed) {
    PaintedTable table;
    table.Take("Biscuit");
    table.Drag({2, 2}, {3, 2});
    table.Take("FireFlyJar");
    // The gnome lies at {2, 2} and {3, 2} without any ground over it, so the jar is refused and
    // the cell stays as it was.
    table.Press({2, 2});
    EXPECT_EQ(table.Said, "A jar of fireflies and the gnome below it need grass or stone in between.");
    EXPECT_EQ(table.Words({2, 2}), "Hidden_Object_0");
    table.Take("Grass");
    table.Press({2, 2});
    table.Take("FireFlyJar");
    table.Press({2, 2});
    EXPECT_EQ(table.Said, "");
    table.Take("Grass");
    // The rule holds for taking away too: without the grass, jar and gnome would touch, so all
    // three stay.
    table.Erase({2, 2});
    EXPECT_EQ(table.Words({2, 2}), "Grass_1 FireFlyJar_1 Hidden_Object_0");
    // The same rule from the other side: the jar stands first, and now the gnome is refused.
    table.Take("FireFlyJar").Press({2, 5});
    table.Take("Biscuit").Drag({2, 5}, {3, 5});
    EXPECT_TRUE(table.Said.starts_with("A jar of fireflies")) << table.Said;
    EXPECT_EQ(table.Design.HiddenObjects().size(), 1u);

    table.Take("WormHole");
    // Row 3 has cells below it, so an entry there is refused and the brush holds none.
    table.Press({6, 3});
    EXPECT_FALSE(table.Brush.WormHoleEntry) << "things would fall past it";
    table.Press({6, 0});
    // What goes in at {6, 0} would come out at {6, 8} and fall down the same column to {6, 0}
    // again. The exit is refused, but the entry stays in the brush, so the next press can choose
    // another one.
    table.Press({6, 8});
    EXPECT_EQ(table.Said, "Endless wormholes not allowed.");
    EXPECT_TRUE(table.Brush.WormHoleEntry && table.Design.WormHoles.empty()) << "it still waits";
    table.Design.Settings.Goals = {{Match3::GoalType::Falling, 1}};
    EXPECT_EQ(table.Words({6, 0}) + "/" + table.Words({7, 8}), "Exit/Entry");
    // Column 7 doesn't lead back to column 6, so the waiting entry gets its exit. Both ends then
    // lose their words Exit and Entry.
    table.Press({7, 8});
    EXPECT_EQ(table.Design.WormHoles.size(), 1u);
    EXPECT_EQ(table.Words({6, 0}) + "/" + table.Words({7, 8}), "/") << "there the way goes on";
    table.Take("Tunnel_Water").Press({9, 8});
    // The exit is pressed on a tunnel, which is cleared away for it instead of refusing the
    // wormhole.
    table.Take("WormHole").Press({10, 0}).Press({9, 8});
    EXPECT_EQ(table.Design.WormHoles.size(), 2u);
    EXPECT_FALSE(table.Design.At({9, 8}).IsTunnel()) << "whatever comes out has to lie there";
}

// Water keeps the two ends apart, until something crosses it.
TEST(Painting, NoWayOverWaterClosesALoop) {
    for (const char* way : {"LilyPad", "Stream"}) {
        PaintedTable table;
        table.Take("None").Erase({5, 4}); // where a brook can begin
        // The water at {6, 4} cuts column 6, so a fall from {6, 8} ends at {6, 5} and the wormhole
        // from {6, 0} up to {6, 8} is allowed. A pad or a stream would join both halves into a
        // circle.
        table.Take("Water").Press({6, 4});
        table.Take("WormHole").Press({6, 0}).Press({6, 8});
        ASSERT_EQ(table.Design.WormHoles.size(), 1u) << table.Said;
        table.Take(way).Press({6, 4});
        // The lily pad is refused at the press. A stream is still being drawn then and is judged
        // when it is finished, and finishing after a refusal could cover up what was said.
        if (table.Said.empty())
            table.Do([](Painter& painter) { painter.FinishStream(); });
        EXPECT_EQ(table.Said, "Endless wormholes not allowed.") << way;
        EXPECT_TRUE(table.Design.Streams.empty());
        EXPECT_FALSE(table.Design.At({6, 4}).LilyPad);
    }
}

// What a designer is told of a board that would be no fun, or of a name that the service can't take.
TEST(Validation, WarnsOfWhatItIsAbout) {
    // All results are gathered as lines of one text and compared with a kept one at the end. New,
    // changed or reordered cases therefore change that text.
    std::string text;
    auto say = [&](const std::string& what, const std::optional<LevelEditor::Notice>& notice) {
        text += what + ": " + (notice ? notice->Title + ": " + notice->Message : "nothing") + "\n";
    };
    // Replaces all layouts by a single one with a single gnome, two cells high, with its lower
    // cell at the given point.
    auto gnomeAt = [](LevelDesign& design, Point at) { design.Layouts = {{{{at, {at.X, at.Y + 1}}}}}; };
    // The entry lies above the gnome in column 3, then one column beside it, then in row 1 below a
    // gnome in rows 4 and 5.
    for (auto [what, entry, gnome] : {std::tuple{"a chestnut entry above gnomes", Point{3, 8}, Point{3, 2}},
                                      {"beside them", {4, 8}, {3, 2}},
                                      {"below them", {3, 1}, {3, 4}}}) {
        LevelDesign design = LevelDesign::Full();
        design.At(entry).ChestnutEntry = true;
        gnomeAt(design, gnome);
        // Asked in both orders of work: here the gnome is drawn under an entry that exists, below
        // the entry is painted over a gnome that exists.
        say(std::string(what) + ", gnomes drawn",
            WarnOfChestnuts(design, design.Layouts[0].HiddenObjects[0]));
        say(std::string(what) + ", entry painted", WarnOfCookiesBelow(design, entry));
    }
    {
        LevelDesign design = LevelDesign::Full();
        // Column 4 is taken out, so the entry's column 5 and the gnome's column 3 no longer touch
        // and the wormhole from {5, 0} to {3, 8} joins them.
        for (Point at : Painter::Rectangle({4, 0}, {4, 8}))
            design.At(at).Kind = TileKind::None;
        design.At({5, 8}).ChestnutEntry = true;
        gnomeAt(design, {3, 2});
        const Match3::WormHole hole = {{5, 0}, {3, 8}};
        design.WormHoles = {hole};
        say("a wormhole from the entry's column to the gnomes'", WarnOfChestnuts(design, hole));
        // The wormhole stays the same, but its exit is in column 3 and the gnome now in column 7.
        // After that the gnome returns and the entry is switched off instead, so each condition is
        // lifted once by itself.
        gnomeAt(design, {7, 2});
        say("while they hide elsewhere", WarnOfChestnuts(design, hole));
        gnomeAt(design, {3, 2});
        design.At({5, 8}).ChestnutEntry = false;
        say("while no chestnuts come in", WarnOfChestnuts(design, hole));
    }
    // The jar stays at {3, 2}. The last value puts the gnome under it or, when false, two columns
    // aside at {5, 2}.
    for (auto [what, grass, stone, under] : {std::tuple{"fireflies over a gnome", 0, 0, true},
                                             {"with grass in between", 1, 0, true},
                                             {"with stone in between", 0, 1, true},
                                             {"beside it", 0, 0, false}}) {
        LevelDesign design = LevelDesign::Full();
        design.At({3, 2}).Block = Match3::BlockInternal(BlockType::FireFlyJar, false, 0);
        design.At({3, 2}).Grass = grass;
        design.At({3, 2}).Stone = stone;
        gnomeAt(design, {under ? 3 : 5, 2});
        // Stays empty unless ValidateHives throws, and is then written as "nothing".
        std::optional<LevelEditor::Notice> said;
        try {
            ValidateHives(design, {{3, 2}});
        } catch (const Refusal& refusal) {
            said = refusal.Says;
        }
        say(what, said);
    }
    // One name has just the longest length and the next is one character longer. They use
    // different letters because both are cut to nine characters in the text and would look the
    // same there.
    for (const std::string& name :
         {std::string("Level 5"), std::string(), std::string(LongestLevelName, 'x'),
          std::string(LongestLevelName + 1, 'y'), std::string("empty"), std::string("a/b"),
          std::string("a\\b"), std::string(" a"), std::string("a\nb")}) {
        std::optional<LevelEditor::Notice> said;
        try {
            ValidateValidLevelName(name);
        } catch (const Refusal& refusal) {
            said = refusal.Says;
        }
        // A line break in the name is spelt out, so that the name itself takes one line of the
        // text.
        say("'" + Replace(name.substr(0, 9), "\n", "\\n") + "'", said);
    }
    CompareWithKept("kept", text);
}

TEST(Painting, DrawsStreamsAndHoses) {
    PaintedTable table;
    table.Take("Water");
    for (int x = 0; x < 4; ++x)
        table.Press({x, 4});
    // Draws a stream along row 4 and returns how many streams the design has in all, not whether
    // this one was accepted. The list has to be empty beforehand for a result of 1 to mean
    // success.
    auto draw = [&](int from, int to) {
        table.Brush.StartStream();
        for (int x = from; x <= to; ++x)
            table.Press({x, 4});
        table.Do([](Painter& painter) { painter.FinishStream(); });
        return table.Design.Streams.size();
    };
    table.Brush.StartStream();
    // From right to left it would begin at {3, 4}, with board on its right, and is refused.
    for (int x : {3, 2, 1, 0})
        table.Press({x, 4});
    EXPECT_NE(table.FinishPath().Said, "") << "nor spring up in the middle of the board";
    table.Brush.StartStream();
    // The press at {2, 4} is not next to {0, 4} and is passed over, while {1, 4} is and goes in.
    for (int x : {0, 2, 1})
        table.Press({x, 4});
    EXPECT_EQ(table.Brush.StreamTemp, (Cells{{0, 4}, {1, 4}})) << "it leaves out no cell";
    EXPECT_EQ(draw(0, 3), 0u) << "it can't flow off at its end";
    // The stream ends at {3, 4} and meets the bridge at {4, 4}. A Tunnel lets it flow off there, a
    // Tunnel_Water doesn't.
    for (auto [bridge, brooks] : {std::pair{"Tunnel_Water", 0u}, {"Tunnel", 1u}}) { // it goes below
        table.Take(bridge).Press({4, 4});
        EXPECT_EQ(draw(0, 3), brooks) << bridge;
    }
    table.Design.Streams.clear();
    // Four cells of water in a square. Drawn round, the last cell {8, 6} lies next to the first
    // one {7, 6}, which closes the circle.
    table.Take("Water").Drag({7, 6}, {7, 7}).Drag({8, 6}, {8, 7});
    table.Brush.StartStream();
    table.Press({7, 6}).Press({7, 7}).Press({8, 7}).Press({8, 6}).FinishPath();
    EXPECT_EQ(table.Design.Streams.size(), 1u) << "in a circle it needs no edge: " << table.Said;
    table.Design.Streams.clear();
    table.Take("None");
    // Now {4, 4} is a hole in the board, and the stream that was refused at first can flow off
    // into it.
    table.Erase({4, 4});
    EXPECT_EQ(draw(0, 3), 1u);
    table.Take("Grower").Press({9, 2});
    table.Take("Red");
    table.Press({2, 2});
    table.Take("GardenHose");
    // {5, 5} is no neighbour of {2, 1} and is passed over, {3, 1} is one and goes in, and the last
    // {2, 1} is in the hose already. Three cells remain.
    for (Point at : {Point{2, 2}, {2, 1}, {5, 5}, {3, 1}, {2, 1}}) // too far off, and back at the end
        table.Press(at);
    // Fills the board before the hose is finished, so the cell {2, 1} under it has to be emptied
    // again by FinishGardenHose. The grower must not have been filled at all.
    Painter::FillEmptyGridWithQuestionMark(table.Design);
    table.Do([](Painter& painter) { painter.FinishGardenHose(); });
    EXPECT_EQ(table.Design.GardenHoses, (std::vector<Cells>{{{2, 2}, {2, 1}, {3, 1}}}));
    EXPECT_EQ(table.Words({2, 1}), "") << "no piece lies below it";
    EXPECT_EQ(table.Words({9, 2}), "Growing_0") << "nor in a pot";
    table.Take("Red");
    // A piece painted on one cell of the hose removes all of it, as a hose with a gap would be no
    // path.
    table.Press({2, 1});
    EXPECT_TRUE(table.Design.GardenHoses.empty());
    EXPECT_EQ(table.Words({2, 1}), "Red");

    table.Design.WormHoles = {{{6, 0}, {9, 8}}};
    // {3, 8} is next to neither end and is passed over. The two ends of the wormhole count as
    // neighbours, whichever of them is pressed first.
    for (auto [from, to] : {std::pair{Point{6, 0}, Point{9, 8}}, {Point{9, 8}, Point{6, 0}}}) {
        table.Brush = {};
        table.Take("GardenHose").Press(from).Press({3, 8}).Press(to).FinishPath();
        EXPECT_EQ(table.Design.GardenHoses, (std::vector<Cells>{{from, to}})) << "through a wormhole";
        // Removes the hose again, so the second round also finds a list with one entry.
        table.Take("GardenHose").Erase(from);
    }
}

TEST(Brush, GoesThroughTheColours) {
    // Selects the same button several times on a new brush and lists what it holds after each,
    // with "none" for an empty one.
    auto press = [](const char* button, int times) {
        Brush brush;
        std::string names;
        for (int i = 0; i < times; ++i) {
            brush.Select(button, false);
            names += (i ? " " : "") + (brush.Type ? std::string(NameOf(*brush.Type)) : "none");
        }
        return names;
    };
    // Six colours, then the key of any colour, then from the start. The box below has no such step
    // and goes from green straight back to purple.
    EXPECT_EQ(press("Key_Color", 8),
              "Key_Purple Key_Blue Key_White Key_Red Key_Orange Key_Green Key_Color Key_Purple");
    EXPECT_EQ(press("Box_Color", 7), "Box_Purple Box_Blue Box_White Box_Red Box_Orange Box_Green Box_Purple");
    EXPECT_TRUE(press("TableCloth_Color", 8).ends_with("TableCloth_Brown TableCloth_Purple"));
    // A button without colours switches the brush off when it is chosen a second time.
    EXPECT_EQ(press("Box", 2), "Box none");
    Brush brush;
    // Purple, blue, then another brush. Had the place been remembered, the last choice would give
    // Key_White.
    for (const char* button : {"Key_Color", "Key_Color", "Box", "Key_Color"})
        brush.Select(button, false);
    EXPECT_EQ(NameOf(*brush.Type), "Key_Purple") << "after another brush they begin anew";
}

TEST(LayerFilter, HidesWhatWasThere) {
    PaintedTable table;
    table.Take("Box");
    table.Press({1, 1});
    LayerFilter filter;
    // Takes the design as it is now, so the box at {1, 1} gets hidden, while the one painted
    // afterwards at {2, 2} stays visible.
    filter.Toggle(LayerFilter::Box, false, table.Design);
    table.Press({2, 2});
    // Apply removes things from the design it is given, so it gets a copy and the table keeps its
    // boxes.
    LevelDesign shown = table.Design;
    filter.Apply(shown);
    EXPECT_TRUE(shown.At({1, 1}).Blockers.empty());
    EXPECT_FALSE(shown.At({2, 2}).Blockers.empty());
}

// Whatever is painted on whatever, the game can build it, or the brush has said no.
TEST(PaintingStorm, LeavesLevelsThatCanBeBuilt) {
    // The fixed seed gives the same strokes in each run, so a reported stroke can be found again.
    // The game draws from a second generator, since building a level would otherwise shift the
    // strokes that follow.
    SharedRandom random(7), colors;
    PaintedTable table;
    table.Design.Settings.Goals = {{Match3::GoalType::Purple, 9}};
    for (int stroke = 0; stroke < 3000; ++stroke) {
        // Draw leaves out its upper end, as the index into AllBrushes below needs, so columns go
        // from 0 to 11 and rows from 0 to 8.
        Point at = {random.Draw(0, 12), random.Draw(0, 9)};
        LevelEditorObjectType brush = AllBrushes()[std::size_t(random.Draw(0, int(AllBrushes().size())))];
        // About one stroke in four changes the brush. The others go on with the old one, so things
        // that take several presses, like wormholes and streams, get a chance to be completed.
        if (random.Draw(0, 4) == 0) {
            table.Brush.Reset();
            table.Brush.Type = brush;
        }
        if (random.Draw(0, 30) == 0)
            table.Brush.StartStream();
        table.Press(at, random.Draw(0, 4) ? PaintButton::Left : PaintButton::Right);
        if (random.Draw(0, 3) == 0)
            table.Drag(at, {random.Draw(0, 12), random.Draw(0, 9)});
        if (random.Draw(0, 5) == 0)
            table.Do([](Painter& painter) {
                painter.FinishStream();
                painter.FinishGardenHose();
            });
        // Checked after every stroke, not at the end, so the first stroke that upsets the numbers
        // is the one reported.
        ASSERT_TRUE(AreNumbered(table.Design))
            << "Stroke " << stroke << " with " << NameOf(brush) << " at " << at.X << ", " << at.Y;
        // WriteDesign throws for a design without used cells, so there is nothing to build yet.
        if (!table.Design.Used())
            continue;
        LevelView level = WriteDesign(table.Design, true);
        // A refused stroke is fine, but what is on the table afterwards has to build. The Error is
        // caught to add the stroke and its place to the failure.
        try {
            BuildLevel(level, Match3::PlayType::Bot, std::make_shared<Match3::LevelAttempt>(colors));
        } catch (const Error& error) {
            FAIL() << "Stroke " << stroke << " with " << NameOf(brush) << " at " << at.X << ", " << at.Y
                   << ": " << error.what();
        }
    }
}
