/*
 * Holds a move with its matches, orders moves by score, and works out what a hint shows for one:
 * the match most worth showing, the tile to move and the blocks to wiggle.
 */
#include "match3/model/ScoreMove.h"

#include "base/Contains.h"

namespace ORVO::Match3 {

bool ScoreMatch::Contains(const TileInternal* tile) const { return ORVO::Contains(MatchedTiles, tile); }

ScoreMove::ScoreMove(TileInternal* from, TileInternal* to, std::vector<ScoreMatch> matches,
                     std::shared_ptr<LevelInternal> level)
    : TileFrom(from), TileTo(to), Matches(std::move(matches)), Level(std::move(level)) {
    // Reads the member, because the parameter `level` has been moved from and is null by now.
    for (const TileInternal& tile : Level->Grid)
        if (!tile.IsEmpty())
            OriginalOpenFields.Add(Level->Grid.IndexOf(tile));
}

bool ScoreMove::ComesBefore(const ScoreMove& other) const {
    if (Score != other.Score)
        return Score > other.Score;
    // Adds up both rows: a move in rows 2 and 3 (5) comes before one within row 3 (6).
    return TileFrom->Location.Y + TileTo->Location.Y < other.TileFrom->Location.Y + other.TileTo->Location.Y;
}

// Needs at least one match. Two colour boosters win at once, then the largest swap, then a colour
// booster, then a booster.
const ScoreMatch& ScoreMove::GetHintMatch() const {
    if (Matches.size() < 2)
        return Matches.front();
    const ScoreMatch* chosen = nullptr;
    for (const ScoreMatch& match : Matches) {
        if (match.MatchType == MatchType::DoubleColorBooster)
            return match;
        bool better = !chosen;
        if (match.MatchType == MatchType::Swap)
            better = better || chosen->MatchType != MatchType::Swap ||
                     chosen->MatchedTiles.size() < match.MatchedTiles.size();
        else if (match.MatchType == MatchType::ColorBooster)
            better = better || chosen->MatchType == MatchType::Booster;
        if (better)
            chosen = &match;
    }
    return *chosen;
}

TileInternal* ScoreMove::GetHintTile() const {
    if (!TileFrom || !TileTo)
        return nullptr;
    // Matches are noted as they stand after the swap, so the block to move still lies on the tile
    // outside the match.
    return GetHintMatch().Contains(TileFrom) ? TileTo : TileFrom;
}

std::vector<VisualBlock*> ScoreMove::GetHintBlocks() const {
    std::vector<VisualBlock*> blocks;
    auto add = [&](const TileInternal* tile) {
        if (tile && tile->HasBlock() && tile->GetBlock()->Block)
            blocks.push_back(tile->GetBlock()->Block);
    };
    // The swapped tile within the match still holds the wrong block; the right one is added
    // through GetHintTile.
    for (const TileInternal* tile : GetHintMatch().MatchedTiles)
        if (tile != TileTo && tile != TileFrom)
            add(tile);
    add(GetHintTile());
    return blocks;
}

}
