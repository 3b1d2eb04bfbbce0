/*
 * Lets honey and ivy spread and fly traps close again after a move that didn't get at them. Each
 * of the three entry points collects its own tiles first and returns if there are none; then Reach
 * works out what the move touches. Honey and ivy don't grow if it opens any of theirs, while traps
 * are judged one by one. Tiles to grow over are ranked and then drawn at random. The model is
 * changed at once, and the result tells the caller what has changed.
 */
#include "match3/model/Growth.h"

#include "base/Choice.h"
#include "base/Contains.h"
#include "match3/model/AffectedFields.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/Goals.h"
#include "match3/model/MoveFinding.h"

#include <algorithm>
#include <map>

namespace ORVO::Match3 {

namespace {

// Everything that a move gets to, whether or not its hits will change anything there.
class Reach {
public:
    // With views, what a booster gets to is worked out from the present board, so this has to be
    // built before anything grows. Otherwise the lists in the match are taken as they are.
    Reach(const ScoreMove& move, bool visual) : move(move), grid(move.Level->Grid) {
        for (const ScoreMatch& match : move.Matches) {
            if (match.MatchType == MatchType::Booster && visual)
                AddBooster(match);
            else if (match.MatchType == MatchType::ColorBooster && visual)
                AddColorBooster(match);
            else {
                Add(match.MatchedTiles);
                Add(match.AffectedTiles);
            }
        }
    }

    // Inside the class this name hides the free Contains, which is therefore called with its
    // namespace.
    bool Contains(const TileInternal& tile) const { return reached.Has(grid.IndexOf(tile)); }

    // Also where a blast leaves the block and only opens the ground.
    template<class Condition> bool HitsAny(Condition condition) const {
        for (const TileInternal& tile : grid)
            if (tested.Has(grid.IndexOf(tile)) && condition(tile))
                return true;
        return false;
    }

private:
    void Add(const TileList& tiles) {
        for (const TileInternal* tile : tiles)
            reached.Add(grid.IndexOf(*tile));
        AddTested(tiles);
    }
    // Add fills both sets, so tested holds all that reached does. Called alone, this marks tiles
    // where the block stays.
    void AddTested(const TileList& tiles) {
        for (const TileInternal* tile : tiles)
            tested.Add(grid.IndexOf(*tile));
    }

    // The booster may be at either end of the move. If TileFrom has none, TileTo is taken without
    // a check.
    void AddBooster(const ScoreMatch& match) {
        TileInternal* booster = move.TileFrom;
        if (!booster->GetBlock() || !booster->GetBlock()->IsBooster())
            booster = move.TileTo;
        TileList triggered = {booster}, affected, unDestroyed;
        GetAllBoosterAffectedTiles(*move.Level, &match, *booster, triggered, affected, unDestroyed, true,
                                   false);
        Add(match.MatchedTiles);
        Add(affected);
        AddTested(unDestroyed);
    }

    // With a colour, both tiles of the move count as matched too and are added unless they are in
    // the list already. MatchedTiles must not be empty.
    void AddColorBooster(const ScoreMatch& match) {
        TileInternal* first = match.MatchedTiles.front();
        TileList matched = match.MatchColor ? GetAllColorBoosterColorMatches(grid, *match.MatchColor, first)
                                            : GetAllColorBoosterChestnutMatches(grid, first);
        if (match.MatchColor)
            for (TileInternal* tile : {move.TileFrom, move.TileTo})
                if (!ORVO::Contains(matched, tile))
                    matched.push_back(tile);
        Add(matched);
        Add(GetColorBoosterAffectedTiles(move, match, matched));
    }

    const ScoreMove& move;
    Grid& grid;
    TileMarks reached, tested;
};

// Tiles that can be grown over, by what makes them attractive, with the tiles that can get there.
using Growable = std::map<int, OrderedMap<TileInternal*, TileList>>;

// A colour booster ranks 5, another booster by its layers, the rest 0. The neighbour must hold a
// block.
void AddTileAsGrowableTile(TileInternal* neighbour, TileInternal* source, Growable& growable) {
    const BlockInternal& block = *neighbour->GetBlock();
    int rank = block.IsColorBooster() ? 5 : block.IsBooster() ? block.Layers : 0;
    if (block.Has(GetsOvergrown))
        growable[rank][source].push_back(neighbour);
}

template<class Condition>
Growable GetAllGrowableTiles(Grid& grid, const TileList& sources, const Reach& reach, Condition condition) {
    // HasBlock has to be asked before condition and AddTileAsGrowableTile, which may read the
    // block unchecked. A neighbour of several sources is listed under each.
    Growable growable;
    for (TileInternal* source : sources)
        for (TileInternal* neighbour : GetDirectNeighbours(grid, *source))
            if (!WallsBlockingMove(*source, *neighbour) && neighbour->HasBlock() &&
                neighbour->Kind == TileKind::Block && !neighbour->HasBlockers() && !neighbour->HasIvy() &&
                !reach.Contains(*neighbour) && condition(*neighbour))
                AddTileAsGrowableTile(neighbour, source, growable);
    return growable;
}

// growable must not be empty. Only the highest rank is drawn from, so a booster with 2 layers goes
// before plain blocks. The source is drawn first: if one has 1 neighbour and another 3 different
// ones, even draws give the first's 1/2 and the others 1/6 each.
std::pair<TileInternal*, TileInternal*> DrawGrowth(SharedRandom& random, const Growable& growable) {
    const auto& best = growable.rbegin()->second;
    const auto& [source, neighbours] = *(best.begin() + random.Draw(0, best.Count()));
    return {source, DrawFrom(random, neighbours)};
}

template<class Condition> TileList GetTiles(Grid& grid, Condition condition) {
    TileList tiles;
    for (TileInternal& tile : grid)
        if (condition(tile))
            tiles.push_back(&tile);
    return tiles;
}

bool HoldsDirtOrGem(const TileInternal& tile) { return tile.HasBlock() && tile.GetBlock()->IsDirtType(); }

}

std::optional<HoneyGrowth> GrowHoneyIfNoneWasRemoved(const ScoreMove& move, bool visual) {
    LevelInternal& level = *move.Level;
    TileList honey = GetTiles(level.Grid, [](const TileInternal& tile) { return tile.HasHoneyBlocker(); });
    if (honey.empty())
        return {};
    Reach reach(move, visual);
    // Honey counts as removed where it is the only blocker on a tested tile. With a second blocker
    // there it doesn't, and honey may still grow.
    if (reach.HitsAny([](const TileInternal& tile) {
            return tile.GetBlockers().Count() == 1 && tile.HasHoneyBlocker();
        }))
        return {};
    Growable growable = GetAllGrowableTiles(
        level.Grid, honey, reach, [](const TileInternal& tile) { return tile.GetBlock()->Ice == 0; });
    if (growable.empty())
        return {};
    auto [source, neighbour] = DrawGrowth(level.Attempt->Random, growable);
    IncreaseGoal(level, GoalType::Honey);
    BlockerInternal* grown = level.Blockers.New(BlockerInternal{BlockerType::Honey, false, 1});
    neighbour->AddBlocker(grown);
    if (visual)
        neighbour->SetOvergrownInProcess(true);
    return HoneyGrowth{source, neighbour, grown};
}

std::vector<IvyGrowth> GrowIvyIfNoneWasRemoved(const ScoreMove& move, bool visual) {
    LevelInternal& level = *move.Level;
    SharedRandom& random = level.Attempt->Random;
    TileList ivy =
        GetTiles(level.Grid, [](const TileInternal& tile) { return tile.HasIvy() && !HoldsDirtOrGem(tile); });
    if (ivy.empty())
        return {};
    Reach reach(move, visual);
    // Ice and chestnuts shield the ivy under them.
    if (reach.HitsAny([](const TileInternal& tile) {
            const BlockInternal* block = tile.GetBlock();
            return tile.HasIvy() && !tile.HasBlockers() &&
                   (!block || (block->Ice == 0 && !block->IsChestnut()));
        }))
        return {};
    // Keeps the ivy that can still be locked: under a block, without blockers and out of the
    // move's reach.
    TileList lockable = ivy;
    std::erase_if(lockable, [&](const TileInternal* tile) {
        return tile->GetIvy() || !tile->HasBlock() || tile->HasBlockers() || reach.Contains(*tile);
    });

    std::vector<IvyGrowth> growths;
    // At most two changes for each move. growable is listed anew, as the first pass may have
    // covered a neighbour. ivy and lockable date from before, so new ivy neither spreads nor gets
    // locked in the second pass.
    for (int pass = 0; pass < 2; ++pass) {
        Growable growable = GetAllGrowableTiles(level.Grid, ivy, reach, [](const TileInternal& tile) {
            return !tile.HasHiddenObjectBlockingLayers() && !tile.HasHiddenObject();
        });
        if (growable.empty() && lockable.empty())
            break;
        // Chance decides only where both are possible. If growable is empty, lockable can't be, or
        // the loop would have ended above.
        bool lock = growable.empty() || (!lockable.empty() && random.Draw(0, 2) == 0);
        TileInternal* tile;
        if (lock) {
            tile = DrawFrom(random, lockable);
            std::erase(lockable, tile);
        } else {
            // Only spreading raises the goal, as locking adds no tile with ivy.
            tile = DrawGrowth(random, growable).second;
            IncreaseGoal(level, GoalType::Ivy);
        }
        tile->SetIvy(lock);
        if (visual)
            tile->AddLock();
        growths.push_back({tile, lock});
    }
    return growths;
}

std::vector<BlockerInternal*> CloseFlyTrapIfWasNotHit(const ScoreMove& move, bool visual) {
    std::vector<BlockerInternal*> closed;
    TileList traps = GetTiles(move.Level->Grid,
                              [](const TileInternal& tile) { return tile.HasBlocker(BlockerType::FlyTrap); });
    if (traps.empty())
        return closed;
    Reach reach(move, visual);
    for (const TileInternal* tile : traps) {
        BlockerInternal* trap = tile->GetBlocker(BlockerType::FlyTrap);
        // Contains asks for reached and not for tested, so a blast that leaves the block in place
        // doesn't keep the trap from closing.
        if (trap->Layers == 1 && !reach.Contains(*tile)) {
            trap->Layers = 2;
            closed.push_back(trap);
        }
    }
    return closed;
}

}
