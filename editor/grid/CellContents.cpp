/*
 * Changes one cell and keeps the lists of the whole design in step with it: lawn mowers, locks,
 * boom boxes, streams, garden hoses, worm holes and the hidden objects of the layouts. A change of
 * kind clears away what the new kind can't hold, and a new block does the same for what it can't
 * stand with. An object that covers several cells goes as a whole when it is removed through one
 * of them. Some steps depend on the present kind or block of the cell, so their order matters.
 */
#include "editor/grid/CellContents.h"

#include "base/Contains.h"
#include "editor/grid/GridPaths.h"

#include <algorithm>
#include <utility>

namespace ORVO::LevelEditor {

// --- The cell itself ---

void CellContents::LeaveWater() {
    DestroyStream();
    tile.LilyPad = false;
}

void CellContents::BecomeTile() {
    LeaveWater();
    tile.Kind = TileKind::Block;
}

// Streams, a lily pad, a worm hole and the marks for entry and exit stay, so water painted over
// water loses none of them.
void CellContents::BecomeWater() {
    ClearContents();
    DestroyBoomBox();
    tile.Kind = TileKind::Water;
}

void CellContents::BecomeGrower() {
    LeaveWater();
    ClearContents();
    DestroyWormHole();
    DestroyBoomBox();
    tile.Kind = TileKind::Growing;
    tile.GrowerStage = 0;
    // The kind is already Growing here, so the marks are only cleared. BecomeTunnel and BecomeHole
    // call this before they set the kind, which lets the marks move to a neighbour.
    RemoveEntryAndExit();
}

void CellContents::BecomeTunnel(bool overWater) {
    LeaveWater();
    ClearContents();
    DestroyWormHole();
    DestroyBoomBox();
    RemoveEntryAndExit();
    tile.Kind = TileKind::Tunnel;
    tile.OverWater = overWater;
}

void CellContents::BecomeHole() {
    LeaveWater();
    ClearContents();
    DestroyWormHole();
    DestroyBoomBox();
    RemoveEntryAndExit();
    tile.Kind = TileKind::None;
}

// A cell put between two others gets no mark and takes theirs away where it now touches them; one
// alone in its column gets both.
void CellContents::SetEntryAndExit() {
    std::optional<Point> below = GetTileBelow(design, at), above = GetTileAbove(design, at);
    if (below)
        design.At(*below).Entry = design.At(*below).FallingObjectEntry = false;
    else
        tile.Exit = true;
    if (above)
        design.At(*above).Exit = false;
    else
        tile.Entry = true;
}

void CellContents::RemoveEntryAndExit() {
    auto move = [this](bool LevelEditorTile::*mark, std::optional<Point> to) {
        // The exchange comes first so that the mark is cleared in any case; the rest only decides
        // whether the neighbour takes it over. A grower neither hands on a mark nor receives one.
        if (std::exchange(tile.*mark, false) && to && !tile.IsGrower() && !design.At(*to).IsGrower())
            design.At(*to).*mark = true;
    };
    move(&LevelEditorTile::Entry, GetTileBelow(design, at));
    move(&LevelEditorTile::FallingObjectEntry, GetTileBelow(design, at));
    move(&LevelEditorTile::Exit, GetTileAbove(design, at));
}

// --- On it ---

void CellContents::SetBlock(const Match3::BlockInternal& block) {
    // Has to be read before AnyColor is reset. A piece of any colour with ice 2 passes the 2 on to
    // the new block, while the ice of a former block goes with it.
    int ice = tile.AnyColor ? tile.Ice : 0; // it lies on the cell
    DestroyBlock();
    tile.AnyColor.reset();
    if (tile.IsGrower())
        tile.Kind = TileKind::Block;
    DestroyBoomBox();
    DestroyTallGrass();
    tile.Block = block;
    tile.Ice = ice;
    if (block.IsLawnMower())
        design.LawnMowers.push_back(at);
}

// Ice on a cell without a block stays, as DestroyBlock resets it only together with a block.
void CellContents::SetAnyColor(BlockType type) {
    DestroyBlock();
    if (tile.IsGrower())
        tile.Kind = TileKind::Block;
    DestroyBoomBox();
    DestroyTallGrass();
    tile.AnyColor = type;
}

void CellContents::SetBlocker(const Match3::BlockerInternal& blocker) {
    std::erase_if(tile.Blockers, [&](const auto& each) { return each.BlockerType == blocker.BlockerType; });
    tile.Blockers.push_back(blocker);
    if (blocker.BlockerType == BlockerType::Lock && !Contains(design.Locks, at)) // or it keeps its turn
        design.Locks.push_back(at);
}

void CellContents::RemoveBlocker(BlockerType type) {
    std::erase_if(tile.Blockers, [type](const auto& blocker) { return blocker.BlockerType == type; });
    if (type == BlockerType::Lock)
        std::erase(design.Locks, at);
}

void CellContents::DestroyBlock() {
    if (!tile.Block)
        return;
    // Has to come before the reset, since the block is what tells that a hose lies here.
    if (tile.Block->IsGardenHose())
        DestroyGardenHose();
    std::erase(design.LawnMowers, at);
    tile.Block.reset();
    tile.Ice = 0;
}

void CellContents::DestroyBlockers() {
    tile.Blockers.clear();
    std::erase(design.Locks, at);
}

void CellContents::DestroyTallGrass() {
    RemoveBlocker(BlockerType::TallGrass);
    tile.Bunny = false;
}

// Boom box, table cloth, stream and worm hole stay; the callers remove those they must. AnyColor
// and ice are reset here as well because DestroyBlock returns early without a block.
void CellContents::ClearContents() {
    DestroyBlock();
    tile.AnyColor.reset();
    tile.Ice = 0;
    tile.Bubble = tile.Bunny = false;
    DestroyHiddenObject(true);
    tile.Grass = tile.Stone = 0;
    tile.Ivy.reset();
    DestroyBlockers();
}

// --- Objects that cover other cells too ---

void CellContents::DestroyHiddenObject(bool allLayouts) {
    for (std::size_t i = 0; i < design.Layouts.size(); ++i)
        if (allLayouts || int(i) == design.ActiveLayout) {
            std::vector<Cells>& cookies = design.Layouts[i].HiddenObjects;
            if (auto found = FindCovering(cookies, at); found != cookies.end())
                cookies.erase(found);
        }
}

void CellContents::DestroyBoomBox() {
    if (auto found = FindCovering(design.BoomBoxes, at); found != design.BoomBoxes.end())
        design.BoomBoxes.erase(found);
}

void CellContents::DestroyTableCloth() {
    std::erase_if(design.TableCloths, [this](const Match3::TableClothInternal& cloth) {
        return std::find(cloth.Tiles.begin(), cloth.Tiles.end(), at) != cloth.Tiles.end();
    });
}

void CellContents::DestroyStream() {
    std::erase_if(design.Streams,
                  [this](const Cells& stream) { return Contains(stream, at); }); // they can cross
}

void CellContents::DestroyGardenHose() {
    auto found = FindCovering(design.GardenHoses, at);
    if (found == design.GardenHoses.end())
        return;
    // A cell of the hose that holds another block by now keeps it.
    for (Point piece : *found)
        if (design.At(piece).Is(BlockType::GardenHose))
            design.At(piece).Block.reset();
    design.GardenHoses.erase(found);
}

void CellContents::DestroyWormHole() {
    auto found =
        std::find_if(design.WormHoles.begin(), design.WormHoles.end(),
                     [this](const Match3::WormHole& hole) { return hole.Entry == at || hole.Exit == at; });
    if (found != design.WormHoles.end())
        design.WormHoles.erase(found);
}

}
