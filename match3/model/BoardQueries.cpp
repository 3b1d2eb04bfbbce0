/*
 * Answers questions about a board without changing it: which tiles lie beside, above or below a
 * given one, which colours surround it, and whether the board has come to rest. Y grows upwards,
 * so the tile above has the larger Y. The neighbour functions build on one another, from tiles to
 * their blocks to those a colour booster can swap with. The column functions follow wormholes by
 * looking up the current location in the level's settings and going on at the other end. The lists
 * hold pointers to the grid's own tiles, not copies.
 */
#include "match3/model/BoardQueries.h"

#include <algorithm>

namespace ORVO::Match3 {

bool AreNeighbouringTiles(const TileInternal& from, const TileInternal& to) {
    return GetNeighbourDirection(from.Location, to.Location).has_value();
}

// Just the exact single steps count: from (3, 4) to (3, 5) the difference is (0, 1), which is Up.
// The same location twice, a diagonal or a longer step gives an empty result, and so false in
// AreNeighbouringTiles.
std::optional<NeighbourDirection> GetNeighbourDirection(Point from, Point to) {
    Point step = to - from;
    if (step == Direction::Top)
        return NeighbourDirection::Up;
    if (step == Direction::Right)
        return NeighbourDirection::Right;
    if (step == Direction::Bottom)
        return NeighbourDirection::Down;
    if (step == Direction::Left)
        return NeighbourDirection::Left;
    return {};
}

TileList GetDirectNeighbours(Grid& grid, const TileInternal& tile) {
    TileList neighbours;
    for (TileInternal* neighbour :
         {grid.Above(tile), grid.RightOf(tile), grid.Below(tile), grid.LeftOf(tile)})
        if (neighbour)
            neighbours.push_back(neighbour);
    return neighbours;
}

// The index tells the side. Left comes second here but last in GetDirectNeighbours, so positions
// in one can't be used for the other.
std::array<TileInternal*, 4> GetDirectNeighbourTiles(Grid& grid, const TileInternal& tile) {
    return {grid.Above(tile), grid.LeftOf(tile), grid.RightOf(tile), grid.Below(tile)};
}

std::array<BlockInternal*, 4> GetDirectNeighbourBlocks(Grid& grid, const TileInternal& tile) {
    std::array<BlockInternal*, 4> blocks{};
    std::array<TileInternal*, 4> tiles = GetDirectNeighbourTiles(grid, tile);
    for (int i = 0; i < 4; ++i)
        if (tiles[i] && tiles[i]->HasBlock())
            blocks[i] = tiles[i]->GetBlock();
    return blocks;
}

// The walk starts one step away, so the tile at the location itself isn't listed. The direction
// must not be zero, or the loop would stay on one spot for ever.
TileList GetDirectionTiles(Grid& grid, Point location, Point direction) {
    TileList tiles;
    for (Point at = location + direction; grid.Contains(at); at = at + direction)
        if (TileInternal* tile = grid.At(at))
            tiles.push_back(tile);
    return tiles;
}

TileList GetColorBoosterMatchableNeighbours(Grid& grid, const TileInternal& tile) {
    TileList neighbours = GetDirectNeighbours(grid, tile);
    // HasBlock has to be tested first, because the tests after it use the block.
    std::erase_if(neighbours, [&](const TileInternal* neighbour) {
        return !neighbour->HasBlock() ||
               !(neighbour->GetBlock()->IsBlockWithColor() || neighbour->GetBlock()->IsColorBooster()) ||
               !neighbour->IsMoveable() || neighbour->HasTableCloth() || WallsBlockingMove(tile, *neighbour);
    });
    return neighbours;
}

// A wall belongs to the lower tile as its top wall or to the right one as its left wall, so the
// answer is the same both ways. Between (2, 3) and (2, 4) the top wall of (2, 3) counts; between
// (2, 3) and (3, 3) the left wall of (3, 3) does.
bool WallsBlockingMove(const TileInternal& from, const TileInternal& to) {
    if (from.Location.Y != to.Location.Y)
        return (to.Location.Y < from.Location.Y ? to : from).HasTopWall();
    if (from.Location.X != to.Location.X)
        return (to.Location.X < from.Location.X ? from : to).HasLeftWall();
    return false;
}

NeighbourColors GetNeighbours(const Grid& grid, const TileInternal& tile) {
    auto color = [&](int dx, int dy) -> std::optional<BlockColor> {
        const TileInternal* neighbour = grid.At(tile.Location + Point{dx, dy});
        if (!neighbour || !neighbour->IsBlockTile())
            return {};
        // A block on its way here goes before the one that stands here now.
        const BlockInternal* block = neighbour->HasBlock(true) ? neighbour->GetBlock(true)
                                     : neighbour->HasBlock()   ? neighbour->GetBlock()
                                                               : nullptr;
        return block && block->IsBlockWithColor() ? block->Color : std::nullopt;
    };
    // The values fill NeighbourColors by position, so their order must stay that of its fields.
    return {color(0, 1),  color(0, 2),  color(1, 0),  color(2, 0),
            color(0, -1), color(0, -2), color(-1, 0), color(-2, 0)};
}

TileList GetTilesAbove(LevelInternal& level, const TileInternal& start) {
    TileList tiles;
    for (Point at = start.Location; at.Y < level.Grid.Height(); ++at.Y) {
        TileInternal* tile = level.Grid.At(at);
        if (!tile)
            continue;
        if (tile != &start)
            tiles.push_back(tile);
        // Above a wormhole's exit the column goes on at its entry, so the tiles directly over the
        // exit are left out. This holds for the start tile too.
        if (const Point* entry = level.Settings->WormHolesByExit.Find(at)) {
            TileList further = GetExitWormHoleColumnTiles(level, *entry);
            tiles.insert(tiles.end(), further.begin(), further.end());
            break;
        }
    }
    return tiles;
}

TileList GetExitWormHoleColumnTiles(LevelInternal& level, Point entry) {
    TileList tiles;
    // Unlike the walk in GetTilesAbove, this one ends at the first hole as well as at the edge.
    // Wormholes that led back into each other would keep it going for ever.
    for (Point at = entry; TileInternal* tile = level.Grid.At(at);) {
        tiles.push_back(tile);
        const Point* next = level.Settings->WormHolesByExit.Find(at);
        at = next ? *next : at + Direction::Top;
    }
    return tiles;
}

TileList GetTilesBelow(LevelInternal& level, const TileInternal& start) {
    TileList tiles;
    for (Point at = start.Location; at.Y >= 0; --at.Y) {
        TileInternal* tile = level.Grid.At(at);
        if (!tile)
            continue;
        if (tile != &start)
            tiles.push_back(tile);
        // There is no break here: the tiles under an entry are listed as well. From (2, 3), with
        // an entry at (2, 2) that leads to (5, 1), the result is (5, 0), (5, 1), (2, 2), (2, 1),
        // (2, 0).
        if (const Point* exit = level.Settings->WormHolesByEntry.Find(at)) {
            TileList further = GetEntryWormHoleColumnTiles(level, *exit);
            tiles.insert(tiles.begin(), further.begin(), further.end());
        }
    }
    return tiles;
}

TileList GetEntryWormHoleColumnTiles(LevelInternal& level, Point exit) {
    TileList tiles;
    for (Point at = exit; TileInternal* tile = level.Grid.At(at);) {
        tiles.push_back(tile);
        const Point* next = level.Settings->WormHolesByEntry.Find(at);
        at = next ? *next : at + Direction::Bottom;
    }
    // Collected from the exit down, but wanted with the farthest first.
    std::reverse(tiles.begin(), tiles.end());
    return tiles;
}

TileList GetTilesWith(Grid& grid, BlockType type) {
    TileList tiles;
    for (TileInternal& tile : grid)
        if ((tile.HasBlock() && tile.GetBlock()->Is(type)) ||
            (tile.HasBlock(true) && tile.GetBlock(true)->Is(type)))
            tiles.push_back(&tile);
    return tiles;
}

int GetScoreForNeighbourCount(int amountOfNeighbours) {
    switch (amountOfNeighbours) {
    case 1: return 5;
    case 2: return 3;
    case 3: return 2;
    default: return 1;
    }
}

int GetAmountOfBoosters(const Grid& grid, int radius) {
    int amount = 0;
    for (const TileInternal& tile : grid)
        amount += tile.HasBlock() && tile.GetBlock()->IsBooster() && tile.GetBlock()->Layers == radius;
    return amount;
}

bool AllItemsNotLocked(const Grid& grid) {
    for (const TileInternal& tile : grid)
        if (tile.IsLocked())
            return false;
    return true;
}

bool AllItemsEmptyOrSettledAndNotLocked(const Grid& grid) {
    for (const TileInternal& tile : grid)
        if (tile.IsLocked() || (tile.GetBlock() && tile.GetBlock()->BlockState != BlockState::Settled))
            return false;
    return true;
}

}
