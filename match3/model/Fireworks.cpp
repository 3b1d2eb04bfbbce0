/*
 * Chooses the tiles that a firework's rockets fly to. Select goes from the most wanted targets to
 * the least: keys, then what unmet goals need, then blockers and ice, then other blocks. As soon
 * as a step has enough tiles, the missing ones are drawn from it at random; otherwise they are all
 * taken and the next step fills up. Tiles in the list of triggered fireworks, and those whose
 * blockers keep boosters out, are removed at each step. The result can be shorter than the number
 * of rockets when the board has too little to offer.
 */
#include "match3/model/Fireworks.h"

#include "base/Choice.h"
#include "base/Contains.h"
#include "match3/model/BoardQueries.h"
#include "match3/model/Goals.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

constexpr int Rockets = 3;

auto HoldsBlock(BlockType type) {
    return [type](const TileInternal& tile) { return tile.HasBlock() && tile.GetBlock()->Is(type); };
}

class TargetSearch {
public:
    // Both are kept by reference and must outlive the search.
    TargetSearch(LevelInternal& level, const TileList& taken) : level(level), taken(taken) {}

    TileList Select() {
        TileList keys;
        AddWhere(keys, HoldsBlock(BlockType::Key));
        RemoveForbidden(keys);
        if (int(keys.size()) >= Rockets)
            return Draw(keys, Rockets);

        // A key can be drawn once more from what the goals need.
        TileList pool = keys;
        AddGoalTargets(pool);
        // With 2 keys, 1 target is missing and is drawn from the keys and the goals' tiles
        // together. With no key, all 3 come from the goals' tiles.
        int missing = Rockets - int(keys.size());
        if (int(pool.size()) >= missing) {
            Append(keys, Draw(pool, missing));
            return keys;
        }

        // The pool already contains the keys, so it replaces them here and isn't added to them. It
        // is smaller than what was missing, so at least one place is still open.
        TileList targets = pool;
        for (auto isTarget : {&IsBlockerTarget, &IsRandomTarget}) {
            TileList further;
            AddWhere(further,
                     [&](const TileInternal& tile) { return isTarget(tile) && !Contains(targets, &tile); });
            RemoveForbidden(further);
            // Worked out anew in each round, since the round before may have added tiles. With 1
            // target and 1 blocker tile, both are taken and the last round draws 1 more.
            missing = Rockets - int(targets.size());
            if (int(further.size()) >= missing) {
                Append(targets, Draw(further, missing));
                return targets;
            }
            Append(targets, further);
        }
        return targets;
    }

private:
    // The result is used without a test, so callers first make sure that there are at least as
    // many tiles as they ask for.
    TileList Draw(const TileList& tiles, int amount) {
        return *DrawSeveral(level.Attempt->Random, tiles, amount);
    }
    static void Append(TileList& tiles, const TileList& further) {
        tiles.insert(tiles.end(), further.begin(), further.end());
    }

    static bool IsBlockerTarget(const TileInternal& tile) {
        return tile.HasBlockers() || (tile.HasBlock() && tile.GetBlock()->Ice > 0);
    }
    static bool IsRandomTarget(const TileInternal& tile) {
        return tile.HasBlock() &&
               (tile.HasBlockers() || !(tile.GetBlock()->IsBooster() || tile.GetBlock()->IsColorBooster()));
    }

    void RemoveForbidden(TileList& tiles) const {
        std::erase_if(tiles, [&](const TileInternal* tile) {
            return tile->BlockerBlocksBeingAffectedByBooster() || Contains(taken, tile);
        });
    }

    // Each tile once, in the order of the board.
    template<class Condition> void AddWhere(TileList& tiles, Condition condition) const {
        // The condition runs for each tile of the board, even one that is listed already.
        // AddPieces relies on this for its count, so the two tests must not change places.
        for (TileInternal& tile : level.Grid)
            if (condition(tile) && !Contains(tiles, &tile))
                tiles.push_back(&tile);
    }

    void AddGoalTargets(TileList& pool) {
        TileList targets;
        for (const Goal& goal : level.Goals)
            if (!goal.IsMet())
                AddPotentialTargetsByGoal(goal, targets);
        // Added whatever the goals are: a firework under ice that no blocker covers.
        AddWhere(targets, [](const TileInternal& tile) {
            return tile.HasBlock() && tile.GetBlock()->IsFirework() && tile.GetBlock()->Ice > 0 &&
                   !tile.HasBlockers();
        });
        RemoveForbidden(targets);
        // The keys are in the pool already; without this test they could get in a second time and
        // be drawn more often.
        for (TileInternal* target : targets)
            if (!Contains(pool, target))
                pool.push_back(target);
    }

    void AddPotentialTargetsByGoal(const Goal& goal, TileList& targets) {
        switch (goal.GoalType) {
        case GoalType::Hidden:
            for (const TileList& hidden : level.HiddenObjects)
                for (TileInternal* tile : hidden)
                    if (tile->HasHiddenObjectBlockingLayers() && !Contains(targets, tile))
                        targets.push_back(tile);
            break;
        case GoalType::Falling:
            // What lies under a falling object holds it up, also beyond a wormhole. Two objects in
            // one column share the tiles below them, hence the test for those already listed.
            for (const TileInternal& tile : level.Grid)
                if (HoldsBlock(BlockType::FallingObject)(tile))
                    for (TileInternal* below : GetTilesBelow(level, tile))
                        if (StandsInTheWay(*below) && !Contains(targets, below))
                            targets.push_back(below);
            break;
        case GoalType::Ivy: AddWhere(targets, [](const TileInternal& tile) { return tile.HasIvy(); }); break;
        case GoalType::Ice:
            AddWhere(targets,
                     [](const TileInternal& tile) { return tile.HasBlock() && tile.GetBlock()->Ice > 0; });
            break;
        case GoalType::GardenHose:
            AddWhere(targets, [](const TileInternal& tile) {
                const BlockInternal* block = tile.HasBlock() ? tile.GetBlock() : nullptr;
                // Aimed at the head piece, while the amount left on the board is counted by base
                // pieces.
                return block && block->GardenHosePieces && block->GardenHosePieces->IsHeadPiece(block);
            });
            break;
        case GoalType::Bubble:
            AddWhere(targets, [](const TileInternal& tile) { return tile.HasBubble(); });
            break;
        case GoalType::Bunny:
            AddWhere(targets, [](const TileInternal& tile) { return tile.HasBunny(); });
            break;
        default: AddPieces(goal, targets);
        }
    }

    void AddPieces(const Goal& goal, TileList& targets) {
        int found = 0;
        AddWhere(targets, [&](const TileInternal& tile) {
            bool counts = tile.HasBlock() && GetGoalType(tile.GetBlock()) == goal.GoalType;
            for (const BlockerInternal* blocker : tile.GetBlockers())
                counts |= KindOf(blocker->BlockerType).Goal == goal.GoalType;
            // Adds one per tile, however many fitting pieces lie on it, and includes tiles that
            // another goal has put on the list.
            found += counts;
            return counts;
        });
        // With 8 needed, 3 collected and 4 found, 4 is less than the missing 5, so the growing
        // tiles become targets too.
        if (goal.GoalType == GoalType::Orange && found < goal.Needed - goal.Collected) // growers throw them
            AddWhere(targets, [](const TileInternal& tile) { return tile.IsGrowingTile(); });
    }

    // A blocker is in the way whatever lies under it; a block is not if blasts spare it, as a
    // rocket would do nothing there.
    static bool StandsInTheWay(const TileInternal& tile) {
        const BlockInternal* block = tile.HasBlock() ? tile.GetBlock() : nullptr;
        return tile.HasBlockers() || (block && !block->Has(SparedByBlasts));
    }

    LevelInternal& level;
    const TileList& taken;
};

}

TileList SelectTargets(LevelInternal& level, const TileList& fireworksTriggered) {
    return TargetSearch(level, fireworksTriggered).Select();
}

}
