#pragma once

#include "match3/model/BlockInternal.h"
#include "match3/model/LevelView.h"
#include "match3/model/TileInternal.h"

#include <algorithm>
#include <array>
#include <optional>
#include <vector>

namespace ORVO::LevelEditor {

using Match3::BlockColor;
using Match3::BlockerType;
using Match3::BlockType;
using Match3::TileKind;

using Cells = std::vector<Point>;

// A cell of the design, and what the level begins with there.
struct LevelEditorTile {
    Point Location;
    TileKind Kind = TileKind::None;
    bool OverWater = false; // a tunnel's look
    bool LilyPad = false;
    int GrowerStage = 0; // that it begins with
    int Grass = 0, Stone = 0;
    std::optional<bool> Ivy; // true: locked

    std::optional<Match3::BlockInternal> Block; // a record; nothing on it is linked
    // In place of one: a piece, butterfly, firework, mystery bag or key of any colour.
    std::optional<BlockType> AnyColor;
    int Ice = 0; // on either of them
    bool Bubble = false, Bunny = false;
    std::vector<Match3::BlockerInternal> Blockers; // in the order in which they came

    bool TopWall = false, LeftWall = false;
    int TopRope = 0, LeftRope = 0;

    bool Entry = false, FallingObjectEntry = false, SpecialEntry = false, SpecialOnlyEntry = false;
    bool ChestnutEntry = false, ButterflyEntry = false;
    bool Exit = false;
    bool NonStartBooster = false; // the player's start boosters come elsewhere

    bool IsGrower() const { return Kind == TileKind::Growing; }
    bool IsGround() const { return Kind == TileKind::Block || IsGrower(); }
    bool IsWater() const { return Kind == TileKind::Water; }
    bool IsTunnel() const { return Kind == TileKind::Tunnel; }
    bool HoldsBlocks() const { return IsGround() || (IsWater() && LilyPad); }
    bool Is(BlockType type) const { return Block && Block->Is(type); }
    bool HasContent() const { return Block || AnyColor; }
    Match3::BlockerInternal* Find(BlockerType type);
    const Match3::BlockerInternal* Find(BlockerType type) const {
        return const_cast<LevelEditorTile*>(this)->Find(type);
    }
};

// Cookies hide elsewhere in each of a level's layouts; all else is the same.
struct HiddenObjectLayout {
    std::vector<Cells> HiddenObjects;
};

// The level on the editor's table: 12 by 9 cells, counted from the lower left, what covers several of them,
// and the settings. A plain record: whoever wants to try something works on a copy.
struct LevelDesign {
    static constexpr int Columns = 12, Rows = 9;

    // What isn't on the board. Its boards, paths and dimensions are filled when the level is written.
    Match3::LevelView Settings;

    std::vector<HiddenObjectLayout> Layouts;
    int ActiveLayout = 0; // the one on the table
    std::vector<Cells> BoomBoxes;
    std::vector<Match3::TableClothInternal> TableCloths;
    std::vector<Cells> Streams;     // each in the direction in which it flows
    std::vector<Cells> GardenHoses; // each from its tap
    std::vector<Match3::WormHole> WormHoles;
    // A level numbers these by their places here.
    Cells LawnMowers, Locks;
    int FirstMowerNeeds = 10; // all others need as much

    LevelDesign();
    // Everything an ordinary cell, with entries above and exits below.
    static LevelDesign Full();

    static bool Contains(Point p) { return p.X >= 0 && p.X < Columns && p.Y >= 0 && p.Y < Rows; }
    LevelEditorTile& At(Point p) { return tiles[std::size_t(p.X * Rows + p.Y)]; }
    const LevelEditorTile& At(Point p) const { return const_cast<LevelDesign*>(this)->At(p); }
    const LevelEditorTile* Find(Point p) const { return Contains(p) ? &At(p) : nullptr; } // none outside
    // Column by column from the left, each from the bottom up.
    std::array<LevelEditorTile, Columns * Rows>& Tiles() { return tiles; }
    const std::array<LevelEditorTile, Columns * Rows>& Tiles() const { return tiles; }

    // The corners of what is used, inclusive.
    struct Rectangle {
        Point Min, Max;
    };
    std::optional<Rectangle> Used() const; // none for an empty table

    // With all that belongs to it; false when it would leave the table.
    bool Move(int columns);

    const std::vector<Cells>& HiddenObjects() const; // of the active layout
    bool IsUnderCookie(Point p) const;               // of any layout
    const Cells* StreamAt(Point p) const;
    const Cells* GardenHoseAt(Point p) const;
    const Match3::WormHole* WormHoleAt(Point p) const;
    int LawnMowerNeeded() const; // by each of them, also by the next one
    void SetLawnMowerNeeded(int needed);

private:
    std::array<LevelEditorTile, Columns * Rows> tiles;
};

// The entry of a list of cells that holds that one; the list's end when none does.
template<class List> auto FindCovering(List& list, Point p) {
    return std::find_if(list.begin(), list.end(), [p](const Cells& cells) {
        return std::find(cells.begin(), cells.end(), p) != cells.end();
    });
}

}
