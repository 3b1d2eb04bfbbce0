/*
 * Looks over a resting board and writes down each rule that it breaks. Search first goes through
 * the tiles, comparing blocks and blockers with what they say of themselves and with the level's
 * lists, then checks the goals, and at the end tries on a copy whether anything would still match
 * or fall. Findings gather in one list and none of them stops the search. GetAmountOnBoard also
 * serves on its own and counts tile by tile with CountOnTile.
 */
#include "match3/model/Contradictions.h"

#include "base/Contains.h"
#include "base/Text.h"
#include "match3/model/Goals.h"
#include "match3/model/GridCopy.h"
#include "match3/model/GridUpdate.h"
#include "match3/model/MoveFinding.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

// How much one tile adds to a goal. A firefly jar counts by its layers, so one with 3 layers gives
// 3. A garden hose lies on several blocks, so it is left out of the comparison of types and
// counted at its base piece alone.
int CountOnTile(const TileInternal& tile, GoalType goal) {
    int count = 0;
    if (const BlockInternal* block = tile.GetBlock()) {
        if (GetGoalType(block) == goal && goal != GoalType::GardenHose)
            count += block->IsFireFlyJar() ? block->Layers : 1;
        count += goal == GoalType::Ice && block->Ice > 0;
        count += goal == GoalType::Honey && block->IsHoneyJar(); // it will leave some
        count += goal == GoalType::GardenHose && block->GardenHosePieces &&
                 block->GardenHosePieces->IsBasePiece(block);
    }
    for (const BlockerInternal* blocker : tile.GetBlockers())
        count += KindOf(blocker->BlockerType).Goal == goal;
    count += goal == GoalType::Ivy && tile.HasIvy();
    count += goal == GoalType::Bubble && tile.HasBubble();
    return count;
}

// Good for one run: Run moves the findings out. The level is held by reference and must outlive
// the search.
class Search {
public:
    explicit Search(const LevelInternal& level) : level(level) {}

    std::vector<std::string> Run() {
        for (const TileInternal& tile : level.Grid) {
            CheckTile(tile);
            CheckLists(tile);
        }
        // The opposite of the test in CheckLists: there a mower on the board must be listed, here
        // a listed mower must still stand on the tile it names. One without a tile is passed over.
        for (const BlockInternal* mower : level.LawnMowers)
            if (const TileInternal* tile = mower->CurrentTile)
                Expect(tile->GetBlock() == mower, *tile, "a lawn mower that has gone still collects");
        CheckGoals();
        CheckRest();
        return std::move(found);
    }

private:
    void CheckTile(const TileInternal& tile) {
        if (const BlockInternal* block = tile.GetBlock()) {
            Expect(block->CurrentTile == &tile, tile, "its block believes to be elsewhere");
            Expect(!block->Spawned && !block->Is(BlockType::Spawning), tile, "its block isn't anything yet");
            // Layers matter just for blocks that can lose them; others may have none.
            Expect(!block->Has(LosesLayers) || block->Layers > 0, tile, "its block has no layers left");
        }
        for (const BlockerInternal* blocker : tile.GetBlockers())
            Expect(blocker->CurrentTile == &tile && blocker->Layers > 0, tile, "a blocker has gone");
    }

    void CheckLists(const TileInternal& tile) {
        auto isPart = [&](const TileList& hidden) { return Contains(hidden, &tile); };
        // Must agree both ways: a tile with a hidden object belongs to one in the level's list,
        // and a listed tile still has it.
        Expect(tile.HasHiddenObject() ==
                   std::any_of(level.HiddenObjects.begin(), level.HiddenObjects.end(), isPart),
               tile, "a hidden object is only half there");
        Expect(tile.HasBlocker(BlockerType::Lock) == Contains(level.Locks, tile.Location), tile,
               "keys don't know the lock");
        const BlockInternal* block = tile.GetBlock();
        Expect(!block || !block->IsLawnMower() || Contains(level.LawnMowers, block), tile,
               "the lawn mower gets nothing");
        Expect(!tile.TableCloth || Contains(level.TableCloths, tile.TableCloth), tile,
               "the table cloth gets nothing");
    }

    void CheckGoals() {
        // With 10 needed, 6 collected and 3 on the board, 3 is less than the missing 4, so the
        // goal is reported. Goals without an amount, of which more can come, are skipped.
        for (const Goal& goal : level.Goals)
            if (std::optional<int> left = GetAmountOnBoard(level, goal.GoalType);
                left && *left < goal.Needed - goal.Collected)
                found.push_back(Format("{0}: {1} of {2}, and only {3} are left", KindOf(goal.GoalType).Name,
                                       goal.Collected, goal.Needed, *left));
    }

    void CheckRest() {
        // GetDroppingItems lets the blocks fall, so it gets a copy. Matches are looked for before
        // that, while the copy still shows the board as it was.
        std::shared_ptr<LevelInternal> copy = GetGridCopy(level);
        for (const ScoreMatch& match : GetAllMatchesInGrid(*copy))
            Expect(false, *match.MatchedTiles.back(), "a line still stands");
        for (const BlockInternal* block : GetDroppingItems(*copy).DroppedBlocks)
            Expect(false, *block->CurrentTile, "something can still fall here");
    }

    // The condition is worked out before the call, so callers must rule out null pointers in it
    // themselves.
    void Expect(bool right, const TileInternal& tile, const char* what) {
        if (!right)
            found.push_back(Format("({0}, {1}): {2}", tile.Location.X, tile.Location.Y, what));
    }

    const LevelInternal& level;
    std::vector<std::string> found;
};

}

std::optional<int> GetAmountOnBoard(const LevelInternal& level, GoalType goal) {
    // Counted by objects and not by tiles: one that covers four tiles is one. This has to come
    // before the test for AllOnBoard, which would otherwise decide about it.
    if (goal == GoalType::Hidden)
        return int(level.HiddenObjects.size());
    if (!KindOf(goal).Has(AllOnBoard))
        return {};
    int count = 0;
    for (const TileInternal& tile : level.Grid)
        count += CountOnTile(tile, goal);
    return count;
}

std::vector<std::string> FindContradictions(const LevelInternal& level) { return Search(level).Run(); }

}
