#include "editor/grid/LevelDesign.h"

#include "base/Contains.h"

#include <algorithm>

namespace ORVO::LevelEditor {

Match3::BlockerInternal* LevelEditorTile::Find(BlockerType type) {
    auto found = std::find_if(Blockers.begin(), Blockers.end(), [type](const Match3::BlockerInternal& each) {
        return each.BlockerType == type;
    });
    return found != Blockers.end() ? &*found : nullptr;
}

LevelDesign::LevelDesign() {
    for (int x = 0; x < Columns; ++x)
        for (int y = 0; y < Rows; ++y)
            At({x, y}).Location = {x, y};
}

LevelDesign LevelDesign::Full() {
    LevelDesign design;
    for (LevelEditorTile& tile : design.tiles) {
        tile.Kind = TileKind::Block;
        tile.Exit = tile.Location.Y == 0;
        tile.Entry = tile.Location.Y == Rows - 1;
    }
    return design;
}

std::optional<LevelDesign::Rectangle> LevelDesign::Used() const {
    std::optional<Rectangle> used;
    for (const LevelEditorTile& tile : tiles)
        if (tile.Kind != TileKind::None) {
            Point at = tile.Location;
            if (!used)
                used = {at, at};
            used->Min = {std::min(used->Min.X, at.X), std::min(used->Min.Y, at.Y)};
            used->Max = {std::max(used->Max.X, at.X), std::max(used->Max.Y, at.Y)};
        }
    return used;
}

bool LevelDesign::Move(int columns) {
    std::optional<Rectangle> used = Used();
    if (!used || used->Min.X + columns < 0 || used->Max.X + columns >= Columns)
        return false;
    LevelDesign moved;
    for (const LevelEditorTile& tile : tiles)
        if (Point to = {tile.Location.X + columns, tile.Location.Y}; Contains(to)) {
            moved.At(to) = tile;
            moved.At(to).Location = to;
        }
    tiles = moved.tiles;
    auto move = [columns](Cells& cells) {
        for (Point& cell : cells)
            cell.X += columns;
    };
    auto moveAll = [&](std::vector<Cells>& lists) { std::for_each(lists.begin(), lists.end(), move); };
    for (HiddenObjectLayout& layout : Layouts)
        moveAll(layout.HiddenObjects);
    moveAll(BoomBoxes);
    moveAll(Streams);
    moveAll(GardenHoses);
    for (Match3::TableClothInternal& cloth : TableCloths)
        move(cloth.Tiles);
    move(LawnMowers);
    move(Locks);
    for (Match3::WormHole& hole : WormHoles) {
        hole.Entry.X += columns;
        hole.Exit.X += columns;
    }
    if (Settings.Tutorial)
        for (Match3::Match3TutorialStepView& step : Settings.Tutorial->Steps) {
            move(step.Tiles);
            if (step.Match) {
                step.Match->From.X += columns;
                step.Match->To.X += columns;
            }
        }
    return true;
}

const std::vector<Cells>& LevelDesign::HiddenObjects() const {
    static const std::vector<Cells> none;
    return ActiveLayout >= 0 && ActiveLayout < int(Layouts.size())
               ? Layouts[std::size_t(ActiveLayout)].HiddenObjects
               : none;
}

bool LevelDesign::IsUnderCookie(Point p) const {
    return std::any_of(Layouts.begin(), Layouts.end(), [p](const HiddenObjectLayout& layout) {
        return FindCovering(layout.HiddenObjects, p) != layout.HiddenObjects.end();
    });
}

const Cells* LevelDesign::StreamAt(Point p) const {
    auto found = FindCovering(Streams, p);
    return found != Streams.end() ? &*found : nullptr;
}

const Cells* LevelDesign::GardenHoseAt(Point p) const {
    auto found = FindCovering(GardenHoses, p);
    return found != GardenHoses.end() ? &*found : nullptr;
}

const Match3::WormHole* LevelDesign::WormHoleAt(Point p) const {
    for (const Match3::WormHole& hole : WormHoles)
        if (hole.Entry == p || hole.Exit == p)
            return &hole;
    return nullptr;
}

int LevelDesign::LawnMowerNeeded() const {
    return LawnMowers.empty() ? FirstMowerNeeds : At(LawnMowers.front()).Block->Needed;
}

void LevelDesign::SetLawnMowerNeeded(int needed) {
    for (Point at : LawnMowers)
        At(at).Block->Needed = needed;
}

}
