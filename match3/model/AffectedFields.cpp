/*
 * Works out which tiles a match or a blast hits besides the matched ones, and only lists them.
 * `SetAffectedFields` chooses by the kind of match between the blast of a booster, the whole board
 * and the neighbours of the matched tiles. Blast and whole board share their filters: shielded
 * tiles are dropped, blocks that blasts spare go to a list of their own, and the rest counts as
 * hit. On each of these ways a garden hose is replaced by its base.
 */
#include "match3/model/AffectedFields.h"

#include "base/Contains.h"

#include <algorithm>
#include <cstdlib>

namespace ORVO::Match3 {

namespace {

// Nothing lies over the block that would take the hit in its place.
bool IsUncovered(const TileInternal& tile) {
    // Needs a tile with a block, since `GetBlock()` is used untested; the callers make sure of
    // that first.
    return !tile.HasBlockers() && tile.GetBlock()->Ice == 0 && !tile.GetIvy();
}

bool TileIsNotAffectedByExplosion(const TileInternal& tile) {
    const BlockInternal* block = tile.GetBlock();
    return block && block->Has(SparedByBlasts) && IsUncovered(tile);
}

// A moveable booster that is listed already isn't listed again. An ordinary block has no such
// test, so it can stand in the list twice when the blasts of a chain overlap.
bool IsNotAffectedByExplosion(const TileInternal& tile, const ScoreMatch* match, const TileList& affected) {
    const BlockInternal* block = tile.GetBlock();
    return (match && match->Contains(&tile)) || tile.HasBoomBox() || tile.HasTableCloth() ||
           (block && block->IsLawnMower()) ||
           (block && block->IsBooster() && tile.IsMoveable() && Contains(affected, &tile));
}

// The tiles of a blast, clipped to the board: a cross for a small one, a blunt diamond for the others.
template<class Action>
void ForEachBoosterRadiusTile(Grid& grid, const TileInternal& booster, bool checkLocked, Action action) {
    // `At` gives no tile beyond the board, which clips the blast. With `checkLocked`, a locked
    // tile is left out if it is empty or holds a booster; one with another block is still hit.
    auto visit = [&](int dx, int dy) {
        TileInternal* tile = grid.At(booster.Location + Point{dx, dy});
        if (tile &&
            !(checkLocked && tile->IsLocked() && (!tile->HasBlock() || tile->GetBlock()->IsBooster())))
            action(tile);
    };
    int radius = booster.GetBlock() ? booster.GetBlock()->Layers : 0;
    if (radius == 1) {
        visit(0, 1);
        visit(0, -1);
        visit(1, 0);
        visit(-1, 0);
        return;
    }
    // The loops are held to the board's size, but `fromEdge` counts from the true radius, so that
    // a huge one fills whole rows. Radius 3 gives rows of 3, 5, 7, 7, 7, 5 and 3 tiles, 36 without
    // the centre. Radius 0 visits nothing.
    int reach = std::min(radius, MaxBoardSide);
    for (int dy = -reach; dy <= reach; ++dy) {
        int fromEdge = radius - std::abs(dy);
        int width = fromEdge <= 3 ? std::min(fromEdge + 1, reach) : reach;
        for (int dx = -width; dx <= width; ++dx)
            if (dx || dy)
                visit(dx, dy);
    }
}

// The neighbours of one matched tile. Ropes keep them safe, walls don't.
void GetMatchAffectedTiles(const ScoreMove& move, const ScoreMatch& match, const TileInternal& tile,
                           std::optional<BlockColor> color, TileList& affected) {
    const BlockInternal* block = tile.GetBlock();
    if (!block || !IsUncovered(tile) || !(block->IsColorBooster() || block->IsBlockWithColor()))
        return;
    Grid& grid = move.Level->Grid;
    // The matches of one move hit what is next to them only once.
    bool ofMove = std::any_of(move.Matches.begin(), move.Matches.end(),
                              [&](const ScoreMatch& each) { return &each == &match; });
    // `ofMove` goes by address: only a match that lies in `move.Matches` itself is checked against
    // the neighbours already listed there, and a copy of it would not be.
    auto add = [&](TileInternal* neighbour, int ropeBetween) {
        if (neighbour && ropeBetween <= 0 && neighbour->IsAffectedByNeighbouringMatch(color) &&
            !(ofMove && std::any_of(move.Matches.begin(), move.Matches.end(), [&](const ScoreMatch& each) {
                  return Contains(each.AffectedTiles, neighbour);
              })))
            AddTileOrHoseBase(grid, neighbour, affected);
    };
    // A tile knows only the ropes at its top and left. The one below it is therefore the top rope
    // of the tile underneath, and the one at its right the left rope of the next tile.
    TileInternal* below = grid.Below(tile);
    TileInternal* right = grid.RightOf(tile);
    add(grid.Above(tile), tile.TopRope);
    add(below, below ? below->TopRope : 0);
    add(right, right ? right->LeftRope : 0);
    add(grid.LeftOf(tile), tile.LeftRope);
}

}

void AddTileOrHoseBase(Grid& grid, TileInternal* tile, TileList& tiles) {
    const BlockInternal* block = tile->GetBlock();
    if (!block || !block->GardenHosePieces) {
        tiles.push_back(tile);
        return;
    }
    if (block->GardenHosePieces->Pieces.empty())
        return; // already being rolled up
    // When a match touches two pieces of one hose, both lead to the same base, and the second
    // finds it listed.
    TileInternal* base = grid.At(block->GardenHosePieces->GetBasePiece().Location);
    if (!Contains(tiles, base))
        tiles.push_back(base);
}

void SetAffectedFields(const ScoreMove& move, ScoreMatch& match) {
    if (match.MatchType == MatchType::Booster) {
        // The booster may lie at either end of the move. If it isn't at `TileFrom`, `TileTo` must
        // have a block, which is used untested below.
        const TileInternal* tile = move.TileFrom;
        if (!tile->HasBlock() || !tile->GetBlock()->IsBooster())
            tile = move.TileTo;
        if (!tile->GetBlock()->Block) // a visible booster works out its blast when it goes off
            GetAllBoosterAffectedTiles(*move.Level, match, *tile, true, false);
    } else if (match.MatchType == MatchType::DoubleColorBooster) {
        // Cleared first, because the function only appends. The blast above replaces both lists
        // instead.
        match.AffectedTiles.clear();
        match.UnDestroyedBlockDestroyedGrass.clear();
        GetDoubleColorBoosterAffectedTiles(*move.Level, &match, match.AffectedTiles,
                                           match.UnDestroyedBlockDestroyedGrass);
    } else {
        // The first tile with a coloured block gives the colour for all of them, as a colour
        // booster among them may have none. Without such a tile nothing is added.
        auto colored =
            std::find_if(match.MatchedTiles.begin(), match.MatchedTiles.end(), [](const TileInternal* tile) {
                return tile->GetBlock() && tile->GetBlock()->IsBlockWithColor();
            });
        if (colored == match.MatchedTiles.end())
            return;
        BlockColor color = *(*colored)->GetBlock()->Color;
        for (const TileInternal* tile : match.MatchedTiles)
            GetMatchAffectedTiles(move, match, *tile, color, match.AffectedTiles);
    }
}

void GetAllBoosterAffectedTiles(LevelInternal& level, const ScoreMatch* match, const TileInternal& booster,
                                TileList& triggeredBoosters, TileList& affected, TileList& unDestroyed,
                                bool botOnly, bool checkLocked) {
    ForEachBoosterRadiusTile(level.Grid, booster, checkLocked, [&](TileInternal* tile) {
        if (tile->BlockerBlocksBeingAffectedByBooster())
            return;
        if (TileIsNotAffectedByExplosion(*tile)) {
            unDestroyed.push_back(tile);
            return;
        }
        if (IsNotAffectedByExplosion(*tile, match, affected))
            return;
        AddTileOrHoseBase(level.Grid, tile, affected);
        // With `botOnly` alone, A sets off B, and B's blast ends the chain. With `checkLocked`
        // too, B still sets off C, and C's blast ends it, because the inner call no longer passes
        // `checkLocked`. `triggeredBoosters` keeps two boosters in reach of each other from going
        // off in turns.
        if (botOnly && tile->GetBlock() && tile->GetBlock()->IsBooster() && IsUncovered(*tile) &&
            !Contains(triggeredBoosters, tile)) {
            triggeredBoosters.push_back(tile);
            // Where locked boosters are left out, those that it sets off set off others, and no more.
            const bool goesOn = checkLocked;
            GetAllBoosterAffectedTiles(level, match, *tile, triggeredBoosters, affected, unDestroyed, goesOn,
                                       false);
        }
    });
}

void GetAllBoosterAffectedTiles(LevelInternal& level, ScoreMatch& match, const TileInternal& booster,
                                bool botOnly, bool checkLocked) {
    // The list begins with the booster itself, so that a chain leading back to it doesn't set it
    // off again.
    TileList triggered = {const_cast<TileInternal*>(&booster)};
    TileList affected, unDestroyed;
    GetAllBoosterAffectedTiles(level, &match, booster, triggered, affected, unDestroyed, botOnly,
                               checkLocked);
    match.AffectedTiles = std::move(affected);
    match.UnDestroyedBlockDestroyedGrass = std::move(unDestroyed);
}

void GetDoubleColorBoosterAffectedTiles(LevelInternal& level, const ScoreMatch* match, TileList& affected,
                                        TileList& unDestroyed) {
    // Appends to both lists. Without a `match` no tile is left out as matched.
    for (TileInternal& tile : level.Grid) {
        if ((match && match->Contains(&tile)) || tile.BlockerBlocksBeingAffectedByBooster())
            continue;
        if (TileIsNotAffectedByExplosion(tile))
            unDestroyed.push_back(&tile);
        else if (!IsNotAffectedByExplosion(tile, match, affected))
            AddTileOrHoseBase(level.Grid, &tile, affected);
    }
}

TileList GetColorBoosterAffectedTiles(const ScoreMove& move, const ScoreMatch& match,
                                      const TileList& matchedTiles) {
    TileList affected;
    // If the match has no colour, only the colour boosters among the tiles pass a hit on to their
    // neighbours.
    for (const TileInternal* tile : matchedTiles)
        if (match.MatchColor || (tile->GetBlock() && tile->GetBlock()->IsColorBooster()))
            GetMatchAffectedTiles(move, match, *tile, match.MatchColor, affected);
    return affected;
}

}
