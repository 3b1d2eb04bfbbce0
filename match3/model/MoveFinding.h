#pragma once

#include "match3/model/ScoreMove.h"

namespace ORVO::Match3 {

// The move that a swap makes, or a double tap on a booster, when both tiles are the same. If there is
// one, the swap stays made. Whether the two lie next to each other is for the caller to know.
std::optional<ScoreMove> GetMatchesMadeByMove(TileInternal* from, TileInternal* to, LevelInternal& level);

// Everything the player could do. The board stays as it is; on a copy each move comes with a further
// copy on which it has been made.
std::vector<ScoreMove> GetAllPossibleMatchesInGrid(LevelInternal& level);
bool IsAnyMovePossible(LevelInternal& level);

bool IsSwapMovePossible(const TileInternal* from, const TileInternal* to);

// The lines that stand on the board, each with the tile for its booster if it makes one.
std::vector<ScoreMatch> GetAllMatchesInGrid(LevelInternal& level);

// How many other tiles the biggest match has that a new block of this colour would make there.
int GetMatchSizeForNewColorBlock(LevelInternal& level, const TileInternal& tile, BlockColor color);

// What a colour booster on the tile reaches: the tile itself, then the blocks of the colour, or all
// chestnuts.
TileList GetAllColorBoosterColorMatches(Grid& grid, BlockColor color, TileInternal* tileFrom);
TileList GetAllColorBoosterChestnutMatches(Grid& grid, TileInternal* tileFrom);

}
