/*
 * Finds matches around one tile, on the whole board, and for the swaps and double taps open to the
 * player. The base is the cross: the tiles of one colour that reach out from a tile in four
 * directions, with the upright and the level line counted apart. Swaps are tried by really
 * exchanging the blocks on the board and reading the crosses. So even the functions that leave the
 * board as it was change it for a while, and nothing else may read it meanwhile.
 */
#include "match3/model/MoveFinding.h"

#include "base/Choice.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/GridCopy.h"
#include "match3/model/Visuals.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

// The tiles of one colour on both sides of a tile, without the tile itself.
struct Line {
    int Count = 0;
    // Only the first Count entries are set; the rest are uninitialised.
    TileInternal* Tiles[2 * MaxBoardSide];

    // A line of three needs two others.
    int CountIfLongEnough() const { return Count >= 2 ? Count : 0; }
    void AddTo(TileList& tiles) const { tiles.insert(tiles.end(), Tiles, Tiles + CountIfLongEnough()); }
};

struct Cross {
    Line Vertical, Horizontal;

    // Each line has to be long enough by itself. One tile above and two to the right count as 2,
    // not 3, and the one above isn't part of the match.
    int Count() const { return Vertical.CountIfLongEnough() + Horizontal.CountIfLongEnough(); }
    TileList Tiles() const {
        TileList tiles;
        // One place more than needed, for the tile in the middle, which callers add at the end.
        tiles.reserve(Count() + 1);
        Vertical.AddTo(tiles);
        Horizontal.AddTo(tiles);
        return tiles;
    }
};

template<class Accepts>
void AddMatchingTiles(Grid& grid, const TileInternal& from, int dx, int dy, Line& line, Accepts accepts) {
    // Walks on from tile to tile until there is no neighbour or one is refused. The starting tile
    // itself is never tested, so callers have to judge it themselves.
    const TileInternal* at = &from;
    while (TileInternal* next = grid.Neighbour(*at, dx, dy)) {
        if (!accepts(*next))
            return;
        line.Tiles[line.Count++] = next;
        at = next;
    }
}

template<class Accepts> Cross GetCross(Grid& grid, const TileInternal& tile, Accepts accepts) {
    Cross cross;
    // Opposite directions fill the same line, so one tile below and one above make a line of two
    // others.
    AddMatchingTiles(grid, tile, 0, 1, cross.Vertical, accepts);
    AddMatchingTiles(grid, tile, 0, -1, cross.Vertical, accepts);
    AddMatchingTiles(grid, tile, 1, 0, cross.Horizontal, accepts);
    AddMatchingTiles(grid, tile, -1, 0, cross.Horizontal, accepts);
    return cross;
}

// The other tiles of the tile's match. Blocks that are just landing count only for what becomes a
// booster, so that three in a row wait for the last of them.
Cross GetPossibleMatch(LevelInternal& level, const TileInternal& tile, BlockColor color) {
    Cross cross = GetCross(level.Grid, tile, [&](const TileInternal& other) {
        return other.GetBlock() && other.GetBlock()->IsSameColor(color) && other.IsMatchableForBooster();
    });
    bool anyLanding = level.PlayType == PlayType::Visual;
    if (anyLanding && cross.Count() < 3)
        cross = GetCross(level.Grid, tile, [&](const TileInternal& other) {
            return other.GetBlock() && other.GetBlock()->IsSameColor(color) && other.IsMatchable();
        });
    return cross;
}

// Bubbles travel with their blocks, and either tile may be empty. A second call with the same
// tiles restores the first state, which is how tried swaps are taken back.
void SwapBlocks(TileInternal& a, TileInternal& b) {
    BlockInternal* block = a.GetBlock();
    a.SetBlock(b.GetBlock());
    b.SetBlock(block);
    BubbleInternal* bubble = a.GetBubble();
    a.SetBubble(b.GetBubble());
    b.SetBubble(bubble);
}

// The match that the block makes which has come to a tile in exchange for the other one's.
void AddPossibleMatch(LevelInternal& level, TileInternal& tile, const TileInternal& other,
                      std::vector<ScoreMatch>& matches) {
    const BlockInternal* block = tile.GetBlock();
    const BlockInternal* partner = other.GetBlock();
    if (!block)
        return;
    if (block->IsColorBooster() && partner) {
        // The view of a colour booster finds its targets itself, when its trails fly out.
        if (partner->IsBlockWithColor())
            matches.push_back({MatchType::ColorBooster,
                               block->Block
                                   ? TileList{&tile}
                                   : GetAllColorBoosterColorMatches(level.Grid, *partner->Color, &tile),
                               partner->Color});
        else if (partner->IsChestnut())
            matches.push_back(
                {MatchType::ColorBooster,
                 block->Block ? TileList{&tile} : GetAllColorBoosterChestnutMatches(level.Grid, &tile)});
    }
    // A booster goes off whatever it was exchanged with, and its match is just its own tile.
    if (block->IsBooster())
        matches.push_back({MatchType::Booster, {&tile}});
    else if (block->Matchable && block->Color) {
        Cross others = GetPossibleMatch(level, tile, *block->Color);
        if (others.Count() >= 2) {
            matches.push_back({MatchType::Swap, others.Tiles(), block->Color});
            // The moved tile goes last, behind the others of its lines.
            matches.back().MatchedTiles.push_back(&tile);
        }
    }
}

// Swaps, and swaps back when nothing comes of it.
std::vector<ScoreMatch> TrySwap(LevelInternal& level, TileInternal& from, TileInternal& to) {
    SwapBlocks(from, to);
    std::vector<ScoreMatch> matches;
    if (from.GetBlock() && to.GetBlock() && from.GetBlock()->IsColorBooster() &&
        to.GetBlock()->IsColorBooster())
        matches.push_back({MatchType::DoubleColorBooster, {&from, &to}});
    // Both ends are looked at, so one swap can yield a match for each of its two blocks.
    AddPossibleMatch(level, from, to, matches);
    AddPossibleMatch(level, to, from, matches);
    // An empty result means the board is as before; any other leaves the swap made, and the caller
    // has to undo it if it was only a trial.
    if (matches.empty())
        SwapBlocks(from, to);
    return matches;
}

bool IsDoubleTapMovePossible(const TileInternal& tile) {
    return tile.HasBlock() && tile.GetBlock()->IsBooster() && tile.IsMoveable() && tile.GetBlock()->Ice == 0;
}

// A move on the board itself or, when moves are only being weighed, on its own copy of it.
ScoreMove MakeMove(LevelInternal& level, TileInternal& from, TileInternal& to,
                   std::vector<ScoreMatch> matches) {
    if (level.PlayType != PlayType::Score)
        return {&from, &to, std::move(matches), level.shared_from_this()};
    // This has to run while the swap is made, so that the copy has it too.
    std::shared_ptr<LevelInternal> copy = GetGridCopy(level);
    auto onCopy = [&](const TileInternal* tile) { return &copy->Grid[level.Grid.IndexOf(*tile)]; };
    // The matches point to tiles of the original board. They are led to the tiles with the same
    // index on the copy, or the move would later hit the board it was only tried on.
    for (ScoreMatch& match : matches)
        for (TileInternal*& tile : match.MatchedTiles)
            tile = onCopy(tile);
    return {onCopy(&from), onCopy(&to), std::move(matches), std::move(copy)};
}

// Calls `found` with every move and its matches while the swap is made, until it answers false.
template<class Found> void ForEachMove(LevelInternal& level, Found found) {
    for (TileInternal& tile : level.Grid) {
        if (IsDoubleTapMovePossible(tile) && !found(tile, tile, {{MatchType::Booster, {&tile}}}))
            return;
        // Looking only up and to the right meets each pair of neighbours once; the pairs below and
        // to the left come up when those tiles have their turn. A missing neighbour is null, which
        // IsSwapMovePossible refuses.
        for (TileInternal* target : {level.Grid.Above(tile), level.Grid.RightOf(tile)}) {
            if (!IsSwapMovePossible(&tile, target))
                continue;
            std::vector<ScoreMatch> matches = TrySwap(level, tile, *target);
            // TrySwap has already swapped back here, so a further swap would make the move instead
            // of undoing it.
            if (matches.empty())
                continue;
            bool goOn = found(tile, *target, std::move(matches));
            // Undone before the answer is looked at, so that the board is restored also when the
            // search ends early.
            SwapBlocks(tile, *target);
            if (!goOn)
                return;
        }
    }
}

// The colours that can be matched, a byte for each cell: a quick look at who can be part of a line.
class ColorMap {
public:
    // A step to the next column adds Height + 1 to an index. The spare cell between two columns
    // stays 0, so no line can run from the end of one column into the next.
    explicit ColorMap(const Grid& grid) : column(grid.Height() + 1) {
        // Colours are stored from 1 on, which leaves 0 for cells that can't be part of a match.
        for (const TileInternal& tile : grid)
            if (const BlockInternal* block = tile.GetBlock();
                block && block->Color && tile.IsMatchableForBooster())
                colors[grid.IndexOf(tile) + Rim] = char(1 + int(*block->Color));
    }

    bool IsInLine(int index) const {
        const char* at = colors + Rim + index;
        return *at && (IsInLine(at, 1) || IsInLine(at, column));
    }

private:
    static bool IsInLine(const char* at, int step) {
        // The cell may be the middle, the last or the first of three. For the third of three equal
        // cells in a row, before is true and after is false, so the cell two steps back decides.
        bool before = at[-step] == *at, after = at[step] == *at;
        return before ? after || at[-2 * step] == *at : after && at[2 * step] == *at;
    }

    // One column is enough although the check looks two steps away: the second step is taken only
    // if the first found the same colour, and the rim is always 0.
    static constexpr int Rim = MaxBoardSide + 1; // a further column on both sides
    char colors[MostCells + 2 * Rim] = {};
    const int column;
};

// Of lines that share tiles the bigger one stands; of equals the one that was found first.
void AddOrReplaceSmaller(std::vector<ScoreMatch>& matches, ScoreMatch match) {
    // After an erase the next match has moved to position i, so i stays. A line of three is found
    // from each of its three tiles; the second and third find it listed with equal size and are
    // dropped.
    for (std::size_t i = 0; i < matches.size();) {
        const ScoreMatch& listed = matches[i];
        bool shared = std::any_of(match.MatchedTiles.begin(), match.MatchedTiles.end(),
                                  [&](const TileInternal* tile) { return listed.Contains(tile); });
        if (!shared)
            ++i;
        else if (listed.MatchedTiles.size() >= match.MatchedTiles.size())
            return; // what has been taken out before stays out
        else
            matches.erase(matches.begin() + i);
    }
    matches.push_back(std::move(match));
}

}

std::optional<ScoreMove> GetMatchesMadeByMove(TileInternal* from, TileInternal* to, LevelInternal& level) {
    // The same tile twice is a double tap, and it needs a booster that can move and has no ice.
    if (!from || from == to) {
        if (!from || !IsDoubleTapMovePossible(*from))
            return {};
        return ScoreMove(from, from, {{MatchType::Booster, {from}}}, level.shared_from_this());
    }
    if (!to || !from->IsSwapable() || !to->IsSwapable() || WallsBlockingMove(*from, *to))
        return {};
    std::vector<ScoreMatch> matches = TrySwap(level, *from, *to);
    if (matches.empty())
        return {};
    return ScoreMove(from, to, std::move(matches), level.shared_from_this());
}

bool IsSwapMovePossible(const TileInternal* from, const TileInternal* to) {
    // One of the two tiles may be empty, so a block can also be moved into a gap.
    return from && to && (from->GetBlock() || to->GetBlock()) && from->IsSwapable() && to->IsSwapable() &&
           !WallsBlockingMove(*from, *to);
}

std::vector<ScoreMove> GetAllPossibleMatchesInGrid(LevelInternal& level) {
    std::vector<ScoreMove> moves;
    // The move has to be made inside the call, because the swap is undone as soon as it returns.
    ForEachMove(level, [&](TileInternal& from, TileInternal& to, std::vector<ScoreMatch> matches) {
        moves.push_back(MakeMove(level, from, to, std::move(matches)));
        return true;
    });
    return moves;
}

bool IsAnyMovePossible(LevelInternal& level) {
    bool any = false;
    ForEachMove(level, [&](TileInternal&, TileInternal&, const std::vector<ScoreMatch>&) {
        any = true;
        return false;
    });
    return any;
}

std::vector<ScoreMatch> GetAllMatchesInGrid(LevelInternal& level) {
    std::vector<ScoreMatch> matches;
    // The map is made once for all cells, which is sound because the loop changes no blocks.
    const ColorMap colors(level.Grid);
    for (int at = 0; at < level.Grid.IndexCount(); ++at) {
        if (!colors.IsInLine(at))
            continue;
        TileInternal& tile = level.Grid[at];
        // The colour can be read without a check: the map marks only tiles that have a block with
        // a colour.
        Cross others = GetPossibleMatch(level, tile, *tile.GetBlock()->Color);
        // The cross didn't test the tile in its middle. With only two others, that tile must be
        // matchable itself, or the three have to wait.
        if (others.Count() < 2 || (others.Count() == 2 && !tile.IsMatchable()))
            continue;

        ScoreMatch match{MatchType::Swap, others.Tiles(), tile.GetBlock()->Color};
        match.MatchedTiles.push_back(&tile);
        // Four tiles or more make a booster. It goes to a block that is about to land or has just
        // dropped, if there is one; otherwise the tile is left open.
        if (others.Count() >= 3) {
            TileList candidates;
            for (TileInternal* each : match.MatchedTiles)
                if (each->GetBlock()->BlockState == BlockState::AlmostThere ||
                    (level.Game && level.Game->HasJustDropped(*each)))
                    candidates.push_back(each);
            if (!candidates.empty()) {
                // Each draw moves the attempt's generator on, even if the match is dropped
                // afterwards. A line of four is found from all four tiles and can draw four times,
                // so a change in the number of calls also changes later draws.
                match.NewBoosterTile = DrawFrom(level.Attempt->Random, candidates);
                match.NewBoosterTileIce = match.NewBoosterTile->GetBlock()->Ice;
            }
        }
        AddOrReplaceSmaller(matches, std::move(match));
    }
    return matches;
}

int GetMatchSizeForNewColorBlock(LevelInternal& level, const TileInternal& spawning, BlockColor color) {
    auto getCross = [&](const TileInternal& tile) {
        return GetCross(level.Grid, tile, [&](const TileInternal& other) {
            // On a board with a picture, blocks that are still falling count too, since they may
            // have arrived by the time the new one does.
            bool falling = level.PlayType == PlayType::Visual && other.HasBlock(true);
            const BlockInternal* block = other.GetBlock(falling);
            return (falling || other.HasBlock()) && block->IsBlockWithColor() && block->IsSameColor(color) &&
                   !other.IsLocked() && !other.HasBlocker(BlockerType::Box);
        });
    };
    Cross around = getCross(spawning);
    int size = around.Count();
    // It may also complete a longer line through one of its neighbours.
    for (const TileInternal* tile : around.Tiles()) {
        Cross through = getCross(*tile);
        // The line that leads back to the new block: the level one if both share a row, else the
        // upright one.
        Line& line = tile->Location.Y == spawning.Location.Y ? through.Horizontal : through.Vertical;
        // Counts the new block, which isn't on the board yet. If two tiles of the colour lie above
        // it and the nearer one has two more beside it, that one's upright line grows from 1 to 2,
        // and the size from 2 to 4. Only the count grows, not the tiles, so Tiles must not be
        // called on this cross any more.
        ++line.Count;
        if (line.CountIfLongEnough())
            size = std::max(size, through.Count());
    }
    return size;
}

TileList GetAllColorBoosterColorMatches(Grid& grid, BlockColor color, TileInternal* tileFrom) {
    TileList tiles = {tileFrom};
    for (TileInternal& tile : grid)
        if (tile.IsMatchableWithColorBooster() && tile.GetBlock()->IsSameColor(color) &&
            !tile.HasTableCloth())
            tiles.push_back(&tile);
    return tiles;
}

TileList GetAllColorBoosterChestnutMatches(Grid& grid, TileInternal* tileFrom) {
    TileList tiles = {tileFrom};
    for (TileInternal& tile : grid)
        if (tile.IsMatchableWithColorBooster() && tile.GetBlock()->IsChestnut() && !tile.HasTableCloth())
            tiles.push_back(&tile);
    return tiles;
}

}
