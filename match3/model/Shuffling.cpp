/*
 * Rearranges the colour blocks of a board until a move is possible. Blocks with and without a
 * bubble are shuffled as two separate groups, and a snapshot of pointers (Contents) lets a failed
 * search put everything back. The starting grid must also end up without standing lines, so its
 * lines are broken up after each shuffle. During play ShuffleGridIfNeeded shuffles only a settled
 * board without moves, while GetShuffledGrid shuffles without asking. Both then refresh the list
 * of moves that the Game holds.
 */
#include "match3/model/Shuffling.h"

#include "base/Choice.h"
#include "base/Contains.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/MoveFinding.h"
#include "match3/model/Visuals.h"

#include <algorithm>
#include <array>

namespace ORVO::Match3 {

namespace {

// A layout that has not turned up by then won't.
constexpr int MostAttempts = 300;

// Blocks, bubbles and their views, as they lie on some tiles.
class Contents {
public:
    // Copies pointers only, in the order of the tiles; PutOn is called with that order as its
    // index.
    explicit Contents(const TileList& tiles) {
        for (TileInternal* tile : tiles)
            snapshots.push_back({tile->GetBlock(), tile->GetBubble()});
    }
    void PutOn(int index, TileInternal& tile) const {
        const auto& [block, bubble] = snapshots[index];
        tile.SetBlock(block);
        if (tile.Tile)
            tile.Tile->SetBlock(block->Block);
        // A bubble is set but never taken away. Contents may therefore only pass between tiles
        // that both have a bubble or both have none, which is why there are two groups. Each tile
        // in the snapshot also needs a block.
        if (bubble) {
            tile.SetBubble(bubble);
            if (tile.Tile)
                tile.Tile->SetBubble(bubble->Bubble);
        }
    }

private:
    std::vector<std::pair<BlockInternal*, BubbleInternal*>> snapshots;
};

OrderedMap<TileInternal*, TileInternal*> Shuffle(SharedRandom& random, const TileList& tiles) {
    OrderedMap<TileInternal*, TileInternal*> shuffled;
    // Taken before the first write, since PutOn overwrites tiles whose contents are still to be
    // handed out.
    Contents before(tiles);
    TileList free = tiles;
    for (int i = 0; i < int(tiles.size()); ++i) {
        int drawn = random.Draw(0, int(free.size()));
        TileInternal* target = free[drawn];
        // Each target is used once, so nothing is lost or doubled. Drawing 1 from A, B, C puts the
        // contents of A on B and leaves A and C. A tile may draw itself.
        free.erase(free.begin() + drawn);
        before.PutOn(i, *target);
        // Maps the new place to the old one.
        shuffled.Set(target, tiles[i]);
    }
    return shuffled;
}

ShuffledTiles Shuffle(LevelInternal& level, const ShuffleableTiles& tiles) {
    // The braces fix the order of the draws: blocks first, then bubbles.
    return {Shuffle(level.Attempt->Random, tiles.ShuffleableBlocks),
            Shuffle(level.Attempt->Random, tiles.ShuffleableBubbles)};
}

using ColorCounts = std::array<int, 7>;

ColorCounts CountColors(const TileList& tiles) {
    ColorCounts counts{};
    for (const TileInternal* tile : tiles)
        ++counts[int(*tile->GetBlock()->Color)];
    return counts;
}

bool HasThreeOfAColor(const ColorCounts& counts) {
    return std::any_of(counts.begin(), counts.end(), [](int count) { return count > 2; });
}

// A colour that can give two to the one side and a third to the other.
bool CanMix(const ColorCounts& two, const ColorCounts& one) {
    // Two reds in bubbles and one red outside, for example, can line up across the groups.
    for (int color = 0; color < int(two.size()); ++color)
        if (two[color] >= 2 && one[color] >= 1)
            return true;
    return false;
}

}

ShuffleableTiles GetShuffleableTiles(LevelInternal& level) {
    ShuffleableTiles tiles;
    for (TileInternal& tile : level.Grid)
        if (tile.IsMoveable() && tile.HasBlock() && tile.GetBlock()->IsColorBlock()) {
            // Holds both groups together; the next line puts the tile into one of the two as well.
            tiles.ShuffleableItems.push_back(&tile);
            (tile.HasBubble() ? tiles.ShuffleableBubbles : tiles.ShuffleableBlocks).push_back(&tile);
        }
    return tiles;
}

// Quick test before any shuffling: there must be a stretch of three shuffleable tiles and a colour
// with enough blocks to fill it. It changes nothing.
bool CanShuffleToNewLayout(const LevelInternal& level, const ShuffleableTiles& tiles) {
    if (!HasThreeOfAColor(CountColors(tiles.ShuffleableItems)))
        return false;
    ColorCounts blocks = CountColors(tiles.ShuffleableBlocks);
    ColorCounts bubbles = CountColors(tiles.ShuffleableBubbles);
    bool anyBubbles = !tiles.ShuffleableBubbles.empty();

    TileMarks takesPart;
    for (const TileInternal* tile : tiles.ShuffleableItems)
        takesPart.Add(level.Grid.IndexOf(*tile));
    // The tiles in a row through each one, up to two steps to both sides.
    for (const TileInternal* tile : tiles.ShuffleableItems)
        for (Point direction : {Direction::Top, Direction::Right}) {
            // Counts the tile itself and up to two on each side, so at most five, all in one
            // unbroken stretch.
            int plain = 0, inBubbles = 0;
            auto count = [&](const TileInternal& each) { ++(each.HasBubble() ? inBubbles : plain); };
            count(*tile);
            for (int side : {1, -1}) {
                const TileInternal* at = tile;
                for (int step = 0; step < 2; ++step) {
                    at = level.Grid.Neighbour(*at, side * direction.X, side * direction.Y);
                    // The edge of the grid or a tile that can't be shuffled ends this side.
                    if (!at || !takesPart.Has(level.Grid.IndexOf(*at)))
                        break;
                    count(*at);
                }
            }
            // Without bubbles, the test at the top has already found three of a colour among the
            // blocks.
            if (plain > 2 && (!anyBubbles || HasThreeOfAColor(blocks)))
                return true;
            if (inBubbles > 2 && HasThreeOfAColor(bubbles))
                return true;
            // Blocks don't change groups, so a mixed stretch needs a colour that has two in the
            // one group and one in the other.
            if ((inBubbles == 2 && plain >= 1 && CanMix(bubbles, blocks)) ||
                (plain == 2 && inBubbles >= 1 && CanMix(blocks, bubbles)))
                return true;
        }
    return false;
}

namespace {

// Where there are few colours, hardly any layout comes without a line. Those that stand are broken up
// one by one.
bool BreakUpLines(LevelInternal& level, const ShuffleableTiles& tiles) {
    std::vector<ScoreMatch> lines = GetAllMatchesInGrid(level);
    for (int attempt = 0; attempt < MostAttempts && !lines.empty(); ++attempt) {
        TileInternal* tile = DrawFrom(level.Attempt->Random, lines.front().MatchedTiles);
        const TileList& others = tile->HasBubble() ? tiles.ShuffleableBubbles : tiles.ShuffleableBlocks;
        // This tile of the line can't be moved. The attempt is used up, and the next one draws
        // again.
        if (!Contains(others, tile))
            continue;
        TileInternal* other = DrawFrom(level.Attempt->Random, others);
        // Both contents are noted before either tile is written, as the swap would otherwise lose
        // one of them. `other` may be the same tile, and then nothing changes.
        Contents before({tile, other});
        before.PutOn(0, *other);
        before.PutOn(1, *tile);
        std::vector<ScoreMatch> now = GetAllMatchesInGrid(level);
        // As many lines as before will do, which lets the search wander on to other layouts; only
        // a swap that adds lines is undone.
        if (now.size() <= lines.size())
            lines = std::move(now);
        else {
            before.PutOn(0, *tile);
            before.PutOn(1, *other);
        }
    }
    return lines.empty();
}

}

void ShuffleStartingGridIfNeeded(LevelInternal& level) {
    if (IsAnyMovePossible(level))
        return;
    ShuffleableTiles tiles = GetShuffleableTiles(level);
    Contents before(tiles.ShuffleableItems);
    for (int attempt = 0; attempt < MostAttempts; ++attempt) {
        Shuffle(level, tiles);
        // Breaking up lines comes first, as its swaps can create or destroy moves.
        if (BreakUpLines(level, tiles) && IsAnyMovePossible(level))
            return;
        // Each attempt starts from the original layout, and after the last failure the grid is as
        // it was.
        for (int i = 0; i < int(tiles.ShuffleableItems.size()); ++i)
            before.PutOn(i, *tiles.ShuffleableItems[i]);
    }
}

namespace {

// Each attempt goes on from the last one; the map is only about that one. None when nothing helps.
std::optional<ShuffledTiles> ShuffleUntilAMoveIsPossible(LevelInternal& level,
                                                         const ShuffleableTiles& tiles) {
    // Taken once before all attempts, since they build on each other and the way back leads to the
    // very first layout.
    Contents before(tiles.ShuffleableItems);
    for (int attempt = 0; attempt < MostAttempts; ++attempt) {
        ShuffledTiles shuffled = Shuffle(level, tiles);
        if (IsAnyMovePossible(level))
            return shuffled;
    }
    for (int i = 0; i < int(tiles.ShuffleableItems.size()); ++i)
        before.PutOn(i, *tiles.ShuffleableItems[i]);
    return {};
}

bool LookForMoves(LevelInternal& level) {
    if (!level.Game)
        return IsAnyMovePossible(level);
    std::vector<ScoreMove> moves = GetAllPossibleMatchesInGrid(level);
    // Has to be read before the moves are handed over to the Game.
    bool any = !moves.empty();
    level.Game->SetPossibleMatches(std::move(moves));
    return any;
}

}

std::optional<ShuffledTiles> ShuffleGridIfNeeded(LevelInternal& level) {
    // The search comes first, so the Game gets its new list even while the board is still moving.
    // An empty result means that no shuffle was needed or could be done yet; none at all means
    // that shuffling can't help.
    if (LookForMoves(level) || !AllItemsEmptyOrSettledAndNotLocked(level.Grid))
        return ShuffledTiles{};
    ShuffleableTiles tiles = GetShuffleableTiles(level);
    if (!CanShuffleToNewLayout(level, tiles))
        return {};
    std::optional<ShuffledTiles> shuffled = ShuffleUntilAMoveIsPossible(level, tiles);
    // The list from the first search no longer fits the blocks after a shuffle. If the layout was
    // put back, this gives the empty list again.
    LookForMoves(level);
    return shuffled;
}

ShuffledTiles GetShuffledGrid(LevelInternal& level, const ShuffleableTiles& tiles) {
    std::optional<ShuffledTiles> shuffled = ShuffleUntilAMoveIsPossible(level, tiles);
    LookForMoves(level);
    if (shuffled)
        return *shuffled;
    // The search has restored the grid, so each tile is mapped to itself and the caller still gets
    // a full map.
    ShuffledTiles unchanged; // the blocks fly out and come back
    for (TileInternal* tile : tiles.ShuffleableBlocks)
        unchanged.ShuffledBlocks.Set(tile, tile);
    for (TileInternal* tile : tiles.ShuffleableBubbles)
        unchanged.ShuffledBubbles.Set(tile, tile);
    return unchanged;
}

}
