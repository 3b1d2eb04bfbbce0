/*
 * Turns the cells of a level, each a list of words such as "Water" or "Rope_Left_2", into the
 * editor's design and back. Reader goes through the board word by word, gathers numbered objects
 * in maps and moves them to the design's lists at the end. Writer counts coordinates from the
 * corner of the part it writes, and takes the numbers of objects from their places in those lists.
 * Both sides have to agree on each word and on the order of its parts.
 */
#include "editor/grid/DesignMapping.h"

#include "base/Text.h"
#include "match3/model/LevelBuilder.h"
#include "match3/model/LevelWriter.h"

#include <algorithm>
#include <map>

namespace ORVO::LevelEditor {

namespace {

using Match3::BlockInternal;
using Match3::LevelView;

struct MarkWord {
    const char* Word;
    bool LevelEditorTile::*Mark;
};
// Serves both directions: ReadGrid compares whole words with it and WriteTile writes them.
// ReadContent passes over words that end in "Entry", so a new word here should end like that too.
constexpr MarkWord Entries[] = {
    {"Entry", &LevelEditorTile::Entry},
    {"Falling_Entry", &LevelEditorTile::FallingObjectEntry},
    {"Special_Entry", &LevelEditorTile::SpecialEntry},
    {"Special_Only_Entry", &LevelEditorTile::SpecialOnlyEntry},
    {"Chestnut_Entry", &LevelEditorTile::ChestnutEntry},
    {"Butterfly_Entry", &LevelEditorTile::ButterflyEntry},
};

// --- Reading ---

class Reader {
public:
    Reader(const LevelView& level, bool onlyGrid) : level(level), onlyGrid(onlyGrid) {}

    LevelDesign Read() {
        design.Settings = level;
        // Of several layouts the first one gives the cells; from the others only the cookies are
        // taken.
        const std::vector<Match3::TileLayout>& board =
            level.Layouts.empty() ? level.Layout : level.Layouts[0].Grid;
        for (const Match3::TileLayout& cell : board)
            if (LevelDesign::Contains(cell.Location))
                ReadCell(cell);
        // Comes after the cells, because the pieces of a garden hose replace the block that the
        // words of a cell have set.
        AddPaths();
        if (!onlyGrid) {
            // A map goes through its numbers in ascending order, so boxes 2, 5 and 9 get the
            // places 0, 1 and 2. Writer uses the places as numbers: gaps close, but the order
            // stays, which matters for mowers and locks.
            for (const auto& [number, cells] : boomBoxes)
                design.BoomBoxes.push_back(cells);
            for (const auto& [number, cloth] : tableCloths)
                design.TableCloths.push_back(cloth);
            for (const auto& [number, at] : lawnMowers)
                design.LawnMowers.push_back(at);
            for (const auto& [number, at] : locks)
                design.Locks.push_back(at);
            // AddCookies adds a layout even if it finds no cookie, so a full reading leaves at
            // least one layout in the design.
            if (level.Layouts.empty())
                AddCookies(level.Layout);
            for (const Match3::Layout& layout : level.Layouts)
                AddCookies(layout.Grid);
        }
        // The settings began as a copy of the whole level. What the design now holds in its own
        // form is cleared, since Writer starts from these settings and appends its boards and
        // paths to them.
        LevelView& settings = design.Settings;
        settings.Layout.clear();
        settings.Layouts.clear();
        settings.Streams.clear();
        settings.WormHoles.clear();
        settings.GardenHoses.clear();
        return std::move(design);
    }

private:
    void ReadCell(const Match3::TileLayout& cell) {
        tile = &design.At(cell.Location);
        // Needs a pass of its own, as "None" can stand anywhere among the words and voids all of
        // them but "Non_Start_Booster".
        bool isHole = false;
        for (const std::string& word : cell.Layouts)
            isHole |= word == "None";
        tile->Kind = isHole ? TileKind::None : TileKind::Block;
        for (const std::string& word : cell.Layouts) {
            parts = Split(word, '_');
            if (!isHole)
                ReadGrid(word);
            if (!onlyGrid && !isHole)
                ReadContent(word);
            if (!onlyGrid)
                tile->NonStartBooster |= word == "Non_Start_Booster";
        }
        // Waits for the last word, because "Lily_Pad" can come before "Water" and the kind isn't
        // settled until then.
        if (!tile->IsWater())
            tile->LilyPad = false;
    }

    // A part of the word that is about to be read.
    std::string Part(std::size_t index) const { return index < parts.size() ? parts[index] : ""; }
    // A part that is missing, negative or no number gives `otherwise`: for index 2 "Boom_Box_7"
    // gives 7 and "Boom_Box_x" gives 0.
    int Number(std::size_t index, int otherwise = 0) const {
        int number = 0;
        return TryParseInt(Part(index), number) && number >= 0 ? number : otherwise;
    }
    // The index counts the parts of the split word, those of the name included: in "Rope_Left_2"
    // the number is part 2, in "Ice_2" part 1.
    int NumberAfter(const char* name, const std::string& word, std::size_t index) const {
        return word.starts_with(name) ? Number(index) : 0;
    }

    void ReadGrid(const std::string& word) {
        if (word == "Water")
            tile->Kind = TileKind::Water;
        else if (word == "Tunnel" || word == "Tunnel_Water") {
            tile->Kind = TileKind::Tunnel;
            tile->OverWater = word != "Tunnel";
        } else if (Part(0) == "Growing") {
            tile->Kind = TileKind::Growing;
            tile->GrowerStage = Number(1);
        }
        tile->LilyPad |= word == "Lily_Pad";
        // With onlyGrid the plain "Entry" is the only one of these marks that is taken.
        for (const auto& [name, mark] : Entries)
            if (word == name && (!onlyGrid || mark == &LevelEditorTile::Entry))
                tile->*mark = true;
        tile->Exit |= word == "Exit";
        tile->LeftWall |= word == "Wall_Left";
        tile->TopWall |= word == "Wall_Top";
        // If an edge is named twice the greater number counts, in whatever order they come:
        // "Rope_Left_3" and "Rope_Left_1" give 3.
        tile->LeftRope = std::max(tile->LeftRope, NumberAfter("Rope_Left_", word, 2));
        tile->TopRope = std::max(tile->TopRope, NumberAfter("Rope_Top_", word, 2));
    }

    void ReadContent(const std::string& word) {
        const std::string& name = parts[0];
        Point at = tile->Location;
        tile->Grass = std::max(tile->Grass, NumberAfter("Grass_", word, 1));
        tile->Stone = std::max(tile->Stone, NumberAfter("Stone_", word, 1));
        tile->Ice = std::max(tile->Ice, NumberAfter("Ice_", word, 1));
        tile->Bubble |= word == "Bubble";
        tile->Bunny |= word == "Bunny";
        if (name == "Ivy")
            tile->Ivy = Part(1) == "2";
        else if (word.starts_with("Boom_Box_"))
            boomBoxes[Number(2)].push_back(at);
        else if (name == "TableCloth") {
            int color = Number(2), needed = Number(3);
            // The first word with a cloth's number settles its colour and how many it needs; later
            // ones only add their cell. "TableCloth_0_2_12" belongs to cloth 0, of colour 2, which
            // needs 12. Too high a colour becomes Brown, and a need of 0 becomes 1.
            auto [cloth, isNew] = tableCloths.try_emplace(Number(1));
            if (isNew)
                cloth->second = {
                    {}, BlockColor(std::min(color, int(BlockColor::Brown))), std::max(needed, 1)};
            cloth->second.Tiles.push_back(at);
        } else if (!word.ends_with("Entry")) {
            // Each remaining word is tried as a blocker, and as a block only while HasContent is
            // false, so a later block word doesn't replace the first. A word that is neither
            // changes nothing.
            ReadBlocker(word);
            if (!tile->HasContent())
                ReadBlock(word);
        }
    }

    // The layers are part 1 of the word, or part 2 for a colour box, whose part 1 is the colour. A
    // blocker without layers is dropped, and so is a second one of the same type.
    void ReadBlocker(const std::string& word) {
        const Match3::BlockerKind* kind = Match3::BlockerNamed(word);
        if (!kind)
            return;
        bool colored = kind->Type == BlockerType::ColorBox;
        Match3::BlockerInternal blocker;
        blocker.BlockerType = kind->Type;
        blocker.Layers = Number(colored ? 2 : 1);
        if (blocker.Layers == 0 || tile->Find(kind->Type))
            return;
        if (colored)
            blocker.Color = *Match3::ColorNamed(Part(1));
        // emplace fails as long as the number is taken: a second lock with number 4 gets 5, or 6
        // if 5 is taken too.
        if (kind->Type == BlockerType::Lock) // of two with one number the second gets the next free one
            for (int number = Number(2); !locks.emplace(number, tile->Location).second;)
                ++number;
        tile->Blockers.push_back(blocker);
    }

    void ReadBlock(const std::string& word) {
        const Match3::BlockKind* kind = Match3::BlockNamed(word);
        if (!kind)
            return;
        // Its word holds several values and a place in the order of mowers, which the general way
        // below doesn't read.
        if (kind->Type == BlockType::LawnMower)
            return ReadLawnMower();
        // Any colour is kept in AnyColor, and Block stays empty.
        if (kind->MeansAnyColor(word)) {
            tile->AnyColor = kind->Type;
            return;
        }
        BlockInternal block(kind->Type, kind->Has(Match3::MatchesColor), 0);
        // A piece that matches by colour is dropped if its last part names no colour or names
        // Brown.
        if (block.Matchable) {
            block.Color = Match3::ColorNamed(parts.back());
            if (!block.Color || *block.Color == BlockColor::Brown)
                return;
        } else if (kind->Form == Match3::WordForm::Numbered) {
            // A missing number or 0 means one layer. A kind that doesn't lose layers is held to
            // its greatest number: if that is 3, a 5 becomes 3.
            block.Layers = std::max(Number(parts.size() - 1), 1);
            if (!kind->Has(Match3::LosesLayers)) // there are no stronger ones
                block.Layers = std::min(block.Layers, kind->MostLayers);
        }
        tile->Block = block;
    }

    // The parts from 2 on are colour, place in the order, needed, collected and direction. Without
    // a known colour there is no mower.
    void ReadLawnMower() {
        std::optional<BlockColor> color = Match3::ColorNamed(Part(2));
        if (!color)
            return;
        BlockInternal mower(BlockType::LawnMower, false, 0, *color);
        mower.Needed = Number(4);
        mower.Collected = Number(5);
        const std::string direction = Part(6);
        // Y grows upwards, so "Bottom" is -1; a missing or unknown direction means up.
        mower.Direction = direction == "Right"    ? Point{1, 0}
                          : direction == "Bottom" ? Point{0, -1}
                          : direction == "Left"   ? Point{-1, 0}
                                                  : Point{0, 1};
        tile->Block = mower;
        for (int number = Number(3); !lawnMowers.emplace(number, tile->Location).second;)
            ++number;
    }

    // Cells with the same number form one cookie. The numbers count within one board only, so each
    // layout gets a map of its own.
    void AddCookies(const std::vector<Match3::TileLayout>& board) {
        std::map<int, Cells> cookies; // by their numbers
        for (const Match3::TileLayout& cell : board)
            for (const std::string& word : cell.Layouts)
                if (word.starts_with("Hidden_Object_") && LevelDesign::Contains(cell.Location)) {
                    parts = Split(word, '_');
                    cookies[Number(2)].push_back(cell.Location);
                }
        HiddenObjectLayout& layout = design.Layouts.emplace_back();
        for (auto& [number, cells] : cookies)
            layout.HiddenObjects.push_back(std::move(cells));
    }

    void AddPaths() {
        // A path is taken whole or not at all: one cell outside the grid, or no cell, and it is
        // left out. This also keeps At below from being asked for a cell outside.
        auto inside = [](const Cells& cells) {
            return !cells.empty() && std::all_of(cells.begin(), cells.end(), LevelDesign::Contains);
        };
        for (const Match3::Stream& stream : level.Streams)
            if (inside(stream.Locations))
                design.Streams.push_back(stream.Locations);
        for (const Match3::WormHole& hole : level.WormHoles)
            if (inside({hole.Entry, hole.Exit}))
                design.WormHoles.push_back(hole);
        for (const Match3::Stream& hose : level.GardenHoses)
            if (inside(hose.Locations)) {
                design.GardenHoses.push_back(hose.Locations);
                // The blocks of a hose come from its path, also when only the grid is read.
                // CellContents finds the hose again through them.
                for (Point at : hose.Locations)
                    design.At(at).Block = BlockInternal(BlockType::GardenHose, false, 0);
            }
    }

    const LevelView& level;
    const bool onlyGrid;
    LevelDesign design;
    LevelEditorTile* tile = nullptr; // that is being read
    std::vector<std::string> parts;  // of its present word
    std::map<int, Cells> boomBoxes;
    std::map<int, Match3::TableClothInternal> tableCloths;
    std::map<int, Point> lawnMowers, locks;
};

// --- Writing ---

class Writer : Match3::CellWriter {
public:
    // Both corners of `part` belong to it. Exits are written only if something falling is a goal,
    // or if the level is still in the making.
    Writer(const LevelDesign& design, LevelDesign::Rectangle part, bool inTheMaking = false)
        : design(design), part(part), hasExits(inTheMaking) {
        for (const Match3::Goal& goal : design.Settings.Goals)
            hasExits |= goal.GoalType == Match3::GoalType::Falling;
    }

    LevelView Write(bool playing) {
        LevelView level = design.Settings;
        // To be played the level gets a single board with the cookies that HiddenObjects gives. To
        // be saved it gets a board for each layout, which all repeat the same cells and differ in
        // their cookies.
        if (playing || design.Layouts.empty())
            level.Layout = Board(design.HiddenObjects());
        else
            for (const HiddenObjectLayout& layout : design.Layouts)
                level.Layouts.push_back({Board(layout.HiddenObjects)});
        // Without layouts the single board moves into Layouts, so that a saved level has its cells
        // in the same place either way.
        if (!playing && level.Layouts.empty())
            level.Layouts.push_back({std::exchange(level.Layout, {})});
        // Both ends count: columns 2 to 8 make a width of 7.
        level.LevelDimensions = {part.Max.X - part.Min.X + 1, part.Max.Y - part.Min.Y + 1};
        for (const Cells& stream : design.Streams)
            level.Streams.push_back({Relative(stream)});
        for (const Cells& hose : design.GardenHoses)
            level.GardenHoses.push_back({Relative(hose)});
        for (const Match3::WormHole& hole : design.WormHoles)
            level.WormHoles.push_back({Relative(hole.Entry), Relative(hole.Exit)});
        if (level.Tutorial)
            for (Match3::Match3TutorialStepView& step : level.Tutorial->Steps) {
                // Has to come before the shift, since IsInside compares places on the table, not
                // those within the part.
                std::erase_if(step.Tiles, [this](Point at) { return !IsInside(at); });
                step.Tiles = Relative(step.Tiles);
                // A match needs both of its cells; if one lies outside, the step stays but loses
                // the match.
                if (step.Match && IsInside(step.Match->From) && IsInside(step.Match->To))
                    step.Match = {step.Match->Active, Relative(step.Match->From), Relative(step.Match->To)};
                else
                    step.Match.reset();
            }
        return level;
    }

private:
    bool IsInside(Point at) const {
        return at.X >= part.Min.X && at.X <= part.Max.X && at.Y >= part.Min.Y && at.Y <= part.Max.Y;
    }
    Point Relative(Point at) const { return {at.X - part.Min.X, at.Y - part.Min.Y}; }
    Cells Relative(Cells cells) const {
        for (Point& at : cells)
            at = Relative(at);
        return cells;
    }

    // The cells go column by column, each from the bottom up, and addAt relies on this order to
    // find them again.
    std::vector<Match3::TileLayout> Board(const std::vector<Cells>& cookies) {
        std::vector<Match3::TileLayout> board;
        int height = part.Max.Y - part.Min.Y + 1;
        for (int x = part.Min.X; x <= part.Max.X; ++x)
            for (int y = part.Min.Y; y <= part.Max.Y; ++y) {
                const LevelEditorTile& tile = design.At({x, y});
                // Add writes to the cell that `words` points to. The next emplace_back can move
                // the cells in memory, so the pointer is set anew for each one.
                words = &board.emplace_back(Match3::TileLayout{Relative(tile.Location), {}}).Layouts;
                if (tile.Kind == TileKind::None)
                    Add("None");
                else
                    WriteTile(tile);
                // Holes get this word too, and ReadCell takes it from them.
                if (tile.NonStartBooster)
                    Add("Non_Start_Booster");
            }
        // The objects come last, when the whole board is there, and go straight to their cells
        // because `words` still points to the last one. In a part from (2, 1) to (4, 5) the height
        // is 5, so cell (3, 4) is (1, 3) within it and has index 1 * 5 + 3 = 8. Holes are passed
        // over.
        auto addAt = [&](const Cells& cells, const std::string& word) {
            for (Point at : cells)
                if (IsInside(at) && design.At(at).Kind != TileKind::None)
                    board[std::size_t(Relative(at).X * height + Relative(at).Y)].Layouts.push_back(word);
        };
        for (std::size_t i = 0; i < design.BoomBoxes.size(); ++i)
            addAt(design.BoomBoxes[i], "Boom_Box_" + ToText(int(i)));
        for (std::size_t i = 0; i < design.TableCloths.size(); ++i) {
            const Match3::TableClothInternal& cloth = design.TableCloths[i];
            addAt(cloth.Tiles, Format("TableCloth_{0}_{1}_{2}", int(i), int(cloth.Color), cloth.Needed));
        }
        for (std::size_t i = 0; i < cookies.size(); ++i)
            addAt(cookies[i], "Hidden_Object_" + ToText(int(i)));
        return board;
    }

    void WriteTile(const LevelEditorTile& tile) {
        for (const auto& [word, mark] : Entries)
            if (tile.*mark)
                Add(word);
        // The mark stays in the design when it isn't written, so it is there again once the goal
        // is added.
        if (tile.Exit && hasExits)
            Add("Exit");
        AddEdgesAndGround(tile);
        if (tile.Ivy)
            Add(*tile.Ivy ? "Ivy_2" : "Ivy_1");
        if (tile.IsWater())
            Add("Water");
        if (tile.LilyPad)
            Add("Lily_Pad");
        if (tile.IsGrower())
            Add("Growing_" + ToText(tile.GrowerStage));
        if (tile.IsTunnel())
            Add(tile.OverWater ? "Tunnel_Water" : "Tunnel");
        // The number is passed for each block, though only those in LawnMowers have a place there.
        if (tile.Block)
            Add(Match3::WriteBlock(*tile.Block, NumberIn(design.LawnMowers, tile.Location)));
        if (tile.AnyColor)
            Add(std::string(Match3::KindOf(*tile.AnyColor).Word));
        AddLayers("Ice_", tile.Ice);
        if (tile.Bubble)
            Add("Bubble");
        if (tile.Bunny)
            Add("Bunny");
        for (const Match3::BlockerInternal& blocker : tile.Blockers)
            Add(Match3::WriteBlocker(blocker, NumberIn(design.Locks, tile.Location)));
    }

    // Gives the place in the list, from 0, or the length of the list if the cell isn't in it.
    static int NumberIn(const Cells& cells, Point at) {
        return int(std::find(cells.begin(), cells.end(), at) - cells.begin());
    }

    const LevelDesign& design;
    const LevelDesign::Rectangle part;
    bool hasExits = false; // they are for what falls
};

}

LevelDesign ReadDesign(const LevelView& level, bool onlyGrid) { return Reader(level, onlyGrid).Read(); }

LevelView WriteDesign(const LevelDesign& design, bool playing, LevelDesign::Rectangle part) {
    return Writer(design, part).Write(playing);
}

// Without a used cell there is no corner to count from, so this throws before a Writer is made.
static LevelDesign::Rectangle UsedPart(const LevelDesign& design) {
    std::optional<LevelDesign::Rectangle> used = design.Used();
    if (!used)
        throw Error("There is no cell to play on.");
    return *used;
}

LevelView WriteDesign(const LevelDesign& design, bool playing) {
    return WriteDesign(design, playing, UsedPart(design));
}

// The `true` keeps the exits even without a falling goal, so they aren't lost between two
// sessions.
LevelView WriteUnfinished(const LevelDesign& design) {
    return Writer(design, UsedPart(design), true).Write(false);
}

}
