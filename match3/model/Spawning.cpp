/*
 * Lets new blocks and colour boosters take the place of plain blocks. Each spawn lists the tiles
 * that may give way, then draws from them with level.Attempt->Random, so the order of a list and
 * the number of draws affect later draws. When nothing can be drawn, the spawn reports it and the
 * grower's stage or the collected points stay as they were. A grower hands targets that have a
 * picture to its view; colour boosters change the model alone.
 */
#include "match3/model/Spawning.h"

#include "base/Choice.h"
#include "base/Contains.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/Goals.h"
#include "match3/model/Visuals.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

bool HoldsColorBlock(const TileInternal& tile) { return tile.HasBlock() && tile.GetBlock()->IsColorBlock(); }

std::vector<BlockColor> GetGoalAndLawnmowerColors(const LevelInternal& level) {
    std::vector<BlockColor> colors;
    for (const Goal& goal : level.Goals)
        if (std::optional<BlockColor> color = GetBlockColor(goal.GoalType))
            colors.push_back(*color);
    for (const BlockInternal* mower : level.LawnMowers)
        colors.push_back(*mower->Color);
    return colors;
}

bool CanBeReplacedByGrower(const TileInternal& tile, BlockColor growerColor) {
    if (tile.HasBlockers() || tile.HasTableCloth())
        return false;
    // GetBlock instead of HasBlock, since a block marked Spawned fills the tile too. Such a tile
    // then fails HoldsColorBlock below and is left alone.
    if (tile.CanHoldBlock() && !tile.GetBlock())
        return true;
    return tile.IsMoveable() && HoldsColorBlock(tile) && tile.GetBlock()->BlockState == BlockState::Settled &&
           !tile.GetBlock()->IsSameColor(growerColor) && !tile.GetBlock()->IsSameColor(BlockColor::Brown);
}

TileList GetReplaceableTiles(LevelInternal& level, const TileInternal& grower) {
    std::vector<BlockColor> reservedColors = GetGoalAndLawnmowerColors(level);
    TileList reserved, others;
    for (TileInternal& tile : level.Grid)
        if (CanBeReplacedByGrower(tile, grower.GetGrowerColor())) {
            const BlockInternal* block = tile.GetBlock();
            (block && Contains(reservedColors, *block->Color) ? reserved : others).push_back(&tile);
        }
    if (others.empty())
        return reserved;
    // Reserved colours make up just what is lacking: with 4 blocks to throw and 3 other tiles, 1
    // reserved tile is drawn and added.
    int missing = grower.GetGrowerSpawnCount() - int(others.size());
    if (missing > 0)
        if (auto further = DrawSeveral(level.Attempt->Random, reserved, missing))
            others.insert(others.end(), further->begin(), further->end());
    return others;
}

bool IsGoalBlock(const LevelInternal& level, const TileInternal& tile) {
    const Goal* goal = GetGoalByGoalType(level, GetGoalType(tile.GetBlock()));
    return goal && !goal->IsMet();
}

// Drops the restrictions one at a time: of 5 tiles with 2 forbidden, the other 3 come back even if
// all are goal blocks; with all 5 forbidden, all 5 do.
TileList PreferHarmless(LevelInternal& level, const TileList& tiles) {
    TileList allowed;
    for (TileInternal* tile : tiles)
        if (!Contains(level.Settings->NonStartBoosterTiles, tile->Location))
            allowed.push_back(tile);
    TileList harmless = allowed;
    std::erase_if(harmless, [&](const TileInternal* tile) { return IsGoalBlock(level, *tile); });
    return !harmless.empty() ? harmless : !allowed.empty() ? allowed : tiles;
}

}

bool SpawnGrowingBlocks(LevelInternal& level, TileInternal& grower) {
    auto targets =
        DrawSeveral(level.Attempt->Random, GetReplaceableTiles(level, grower), grower.GetGrowerSpawnCount());
    if (!targets)
        return false;
    std::vector<VisualTile*> views;
    for (TileInternal* tile : *targets)
        if (tile->Tile)
            views.push_back(tile->Tile);
        else
            tile->SetBlock(level.Blocks.New(BlockType::ColorBlock, true, 0, grower.GetGrowerColor()));
    // Reset after the draw has succeeded: a full grower without room keeps its stage and can be
    // tried again.
    grower.ResetGrowerStage();
    if (grower.Tile)
        grower.Tile->SpawnBlocks(views);
    return true;
}

bool SpawnGrowingTiles(LevelInternal& level) {
    for (TileInternal& tile : level.Grid)
        if (tile.IsGrowingTile() && tile.GetGrowerStage() > 2 && SpawnGrowingBlocks(level, tile))
            return true;
    return false;
}

TileInternal* SpawnColorBooster(LevelInternal& level) {
    TileList tiles = GetPossibleColorBoosterSpawnTiles(level);
    if (tiles.empty())
        return nullptr;
    TileInternal* tile = DrawFrom(level.Attempt->Random, tiles);
    tile->SetBlock(level.Blocks.New(BlockType::ColorBooster, false, 0));
    return tile;
}

void SpawnColorBoosters(LevelInternal& level) {
    int needed = level.Settings->ColorBoosterNeeded;
    // With 10 needed and 25 collected this places two boosters and leaves 5 points.
    // SpawnColorBooster stands last because it changes the board; when it finds no place, the
    // points are kept. A need of 0 would loop on without using up points, hence the first test.
    while (needed > 0 && level.ColorBoosterPointsCollected >= needed && SpawnColorBooster(level))
        level.ColorBoosterPointsCollected -= needed;
}

TileList GetBoosterPossibleTiles(Grid& grid) {
    TileList tiles;
    for (TileInternal& tile : grid)
        if (tile.IsMoveable() && !tile.HasTableCloth() && HoldsColorBlock(tile) &&
            tile.GetBlock()->BlockState == BlockState::Settled) // others may still fall on
            tiles.push_back(&tile);
    return tiles;
}

TileList GetPossibleBoosterSpawnTiles(LevelInternal& level) {
    return PreferHarmless(level, GetBoosterPossibleTiles(level.Grid));
}

TileList GetPossibleColorBoosterSpawnTiles(LevelInternal& level) {
    TileList tiles = GetBoosterPossibleTiles(level.Grid);
    // Done before PreferHarmless, so that a harmless tile without a matchable neighbour can't push
    // out a goal block that has one.
    std::erase_if(tiles, [&](const TileInternal* tile) {
        return GetColorBoosterMatchableNeighbours(level.Grid, *tile).empty();
    });
    return PreferHarmless(level, tiles);
}

}
