/*
 * Carries out the matches of a move in three steps: choose a booster tile for each match, let the
 * hits land, put the boosters down. The choice has to come first, because it reads the blocks and
 * their ice as they are before the hits. The first matches go by the tiles of the swap, the later
 * ones by what has just dropped.
 */
#include "match3/model/MoveExecution.h"

#include "base/Contains.h"
#include "match3/model/Hits.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

void SetNewBoosterTile(ScoreMatch& match, TileInternal* tile) {
    match.NewBoosterTile = tile;
    // The ice is noted now, since the new booster takes it over after the hits.
    match.NewBoosterTileIce = tile->GetBlock() ? tile->GetBlock()->Ice : 0;
}

}

void SetNewBoosterTile(const ScoreMove& move, ScoreMatch& match) {
    if (match.MatchType != MatchType::Swap || match.MatchedTiles.size() < 4)
        return;
    auto isFree = [](const TileInternal* tile) {
        return !tile->GetBlock() || !tile->GetBlock()->IsMysteryBag();
    };
    // The target of the swap has precedence over its origin. If neither is in the match or both
    // hold mystery bags, any tile without a bag will do, and failing that the last one.
    for (TileInternal* tile : {move.TileTo, move.TileFrom})
        if (match.Contains(tile) && isFree(tile))
            return SetNewBoosterTile(match, tile);
    auto free = std::find_if(match.MatchedTiles.begin(), match.MatchedTiles.end(), isFree);
    SetNewBoosterTile(match, free != match.MatchedTiles.end() ? *free : match.MatchedTiles.back());
}

void SetNewBoosterTile(ScoreMatch& match, const DroppedItems& dropped) {
    if (match.MatchedTiles.size() < 4)
        return;
    // Blocks are compared, not tiles, so it counts where a dropped block lies now.
    auto hasDropped = [&](const TileInternal* tile) {
        const BlockInternal* block = tile->GetBlock();
        return block && (Contains(dropped.DroppedBlocks, block) ||
                         std::any_of(dropped.RaisedBubbles.begin(), dropped.RaisedBubbles.end(),
                                     [&](const RaisedBubble& raised) { return raised.Block == block; }));
    };
    auto found = std::find_if(match.MatchedTiles.begin(), match.MatchedTiles.end(), hasDropped);
    SetNewBoosterTile(match, found != match.MatchedTiles.end() ? *found : match.MatchedTiles.back());
}

void AssignNewBoostersToTile(LevelInternal& level, const std::vector<ScoreMatch>& matches) {
    // Five tiles make a radius of 2; seven or more stop at 4.
    for (const ScoreMatch& match : matches)
        if (match.NewBoosterTile)
            match.NewBoosterTile->SetBlock(level.Blocks.New(BlockType::Booster, false,
                                                            match.NewBoosterTileIce,
                                                            std::min(int(match.MatchedTiles.size()) - 3, 4)));
}

void ExecuteMove(ScoreMove& move, bool initialMove) {
    for (ScoreMatch& match : move.Matches)
        SetNewBoosterTile(move, match);
    TakeHits(move, initialMove);
    AssignNewBoostersToTile(*move.Level, move.Matches);
}

void ExecuteMatches(ScoreMove& move, std::vector<ScoreMatch>& matches, const DroppedItems& dropped) {
    for (ScoreMatch& match : matches)
        SetNewBoosterTile(match, dropped);
    TakeCascadeHits(move, matches);
    AssignNewBoostersToTile(*move.Level, matches);
}

}
