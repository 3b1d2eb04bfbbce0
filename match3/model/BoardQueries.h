#pragma once

#include "match3/model/LevelInternal.h"

#include <array>

namespace ORVO::Match3 {

// Questions that many rules ask about a board.

namespace Direction {
inline constexpr Point Top{0, 1}, Right{1, 0}, Bottom{0, -1}, Left{-1, 0};
}
enum class NeighbourDirection { Up, Right, Down, Left };

bool AreNeighbouringTiles(const TileInternal& from, const TileInternal& to);
std::optional<NeighbourDirection> GetNeighbourDirection(Point from, Point to);

// Above, right, below, left.
TileList GetDirectNeighbours(Grid& grid, const TileInternal& tile);
// Above, left, right, below, with a gap where there is no tile.
std::array<TileInternal*, 4> GetDirectNeighbourTiles(Grid& grid, const TileInternal& tile);
std::array<BlockInternal*, 4> GetDirectNeighbourBlocks(Grid& grid, const TileInternal& tile);
// Everything in that direction, up to the edge of the board and across holes.
TileList GetDirectionTiles(Grid& grid, Point location, Point direction);
// The tiles next to a colour booster with whose blocks it could be swapped.
TileList GetColorBoosterMatchableNeighbours(Grid& grid, const TileInternal& tile);

// A wall or a rope between two tiles that lie next to each other.
bool WallsBlockingMove(const TileInternal& from, const TileInternal& to);

// The colours around a cell, as they will be when everything has dropped.
struct NeighbourColors {
    std::optional<BlockColor> Top, TopTwo, Right, RightTwo, Bottom, BottomTwo, Left, LeftTwo;
};
NeighbourColors GetNeighbours(const Grid& grid, const TileInternal& tile);

// The tiles of a column, on through wormholes: those above from the nearest to the farthest; those
// below with the far ends of the wormholes first.
TileList GetTilesAbove(LevelInternal& level, const TileInternal& tile);
TileList GetTilesBelow(LevelInternal& level, const TileInternal& tile);
// The part of a column that a wormhole feeds or is fed from. Both run against the way of the blocks.
TileList GetEntryWormHoleColumnTiles(LevelInternal& level, Point exit);
TileList GetExitWormHoleColumnTiles(LevelInternal& level, Point entry);

// Tiles where a block of this kind stands, or is on its way to.
TileList GetTilesWith(Grid& grid, BlockType type);
inline TileList GetFallingItemTiles(LevelInternal& level) {
    return GetTilesWith(level.Grid, BlockType::FallingObject);
}
// Tiles with few neighbours are harder to reach, so what they hide weighs more.
int GetScoreForNeighbourCount(int amountOfNeighbours);
int GetAmountOfBoosters(const Grid& grid, int radius);

bool AllItemsNotLocked(const Grid& grid);
bool AllItemsEmptyOrSettledAndNotLocked(const Grid& grid);

}
