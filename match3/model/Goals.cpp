/*
 * Keeps count of a level's goals: which goal a block counts for, adding to what was collected or
 * is needed, and how complete a goal is. CollectGoal and IsGoalBlockBeingCollect work as a pair,
 * the first putting a view on the goal's GoalBlocksBeingCollected and the second taking it off.
 * Goals are looked up through GetGoalByGoalType, and once a goal is met its counts no longer
 * change here.
 */
#include "match3/model/Goals.h"

#include "match3/model/BoardQueries.h"
#include "match3/model/Visuals.h"

#include <algorithm>

namespace ORVO::Match3 {

std::optional<GoalType> GetGoalType(const BlockInternal* block) {
    if (!block || block->IsFallingObject()) // that one counts when it leaves the board
        return {};
    if (block->IsColorBlock())
        return block->Color ? std::optional(GetGoalType(*block->Color)) : std::nullopt;
    return block->IsBooster() ? GetBoosterGoal(block->Layers) : KindOf(block->BlockType).Goal;
}

// An empty type equals no goal, so null comes back without a check of its own.
Goal* GetGoalByGoalType(LevelInternal& level, std::optional<GoalType> type) {
    for (Goal& goal : level.Goals)
        if (goal.GoalType == type)
            return &goal;
    return nullptr;
}

int GetStillNeededFromGoal(const LevelInternal& level, GoalType type) {
    const Goal* goal = GetGoalByGoalType(level, type);
    return goal ? goal->Needed - goal->Collected : 0;
}

bool CollectGoal(LevelInternal& level, std::optional<GoalType> type, VisualBlock* block) {
    // Copies from GetGridCopy play for the score and share the Attempt, so without this a tried
    // move could complete the real level.
    if (level.PlayType == PlayType::Score)
        return false;
    Goal* goal = GetGoalByGoalType(level, type);
    if (!goal || goal->IsMet())
        return false;
    ++goal->Collected;
    if (block)
        goal->GoalBlocksBeingCollected.push_back(block);
    if (level.Game)
        level.Game->OnGoalCollected(*goal, block);
    if (std::all_of(level.Goals.begin(), level.Goals.end(), [](const Goal& each) { return each.IsMet(); }))
        level.Attempt->AllGoalsCompleted = true;
    return true;
}

void IncreaseGoal(LevelInternal& level, GoalType type) {
    Goal* goal = GetGoalByGoalType(level, type);
    if (!goal || goal->IsMet())
        return;
    ++goal->Needed;
    if (level.Game)
        level.Game->OnGoalIncreased(*goal);
}

double GetGoalCompletionPercentage(const Goal& goal, LevelInternal& level) {
    // Also keeps a goal that needs nothing from dividing by zero.
    if (goal.Collected == goal.Needed)
        return 1;
    double completion = double(goal.Collected) / goal.Needed;
    if (goal.GoalType == GoalType::Falling) {
        for (const TileInternal* tile : GetFallingItemTiles(level)) {
            TileList below = GetTilesBelow(level, *tile);
            if (below.empty())
                completion += 1.0 / goal.Needed;
            else if (below.back()->IsExit()) {
                // Part of one item's share: with 3 tiles above and 4 below, 3 / (3 + 4 + 1) of it.
                double above = double(GetTilesAbove(level, *tile).size());
                completion += above / (above + double(below.size()) + 1) / goal.Needed;
            }
        }
        return std::max(completion, 0.0);
    }
    if (goal.GoalType == GoalType::Hidden) {
        if (level.Settings->TotalHiddenObjectTiles == 0)
            return 0;
        // Collected plays no part here: with 3 of 12 hidden tiles still covered the result is 1 -
        // 3 / 12 = 0.75.
        int covered = 0;
        for (const TileList& hidden : level.HiddenObjects)
            for (const TileInternal* tile : hidden)
                covered += tile->HasHiddenObjectBlockingLayers();
        return std::max(1 - double(covered) / level.Settings->TotalHiddenObjectTiles, 0.0);
    }
    return completion;
}

bool IsGoalBlockBeingCollect(LevelInternal& level, VisualBlock* block) {
    for (Goal& goal : level.Goals) {
        if (!KindOf(goal.GoalType).Has(LeavesBoard))
            continue;
        auto& flying = goal.GoalBlocksBeingCollected;
        if (auto found = std::find(flying.begin(), flying.end(), block); found != flying.end()) {
            // Taken off the list, so the same view doesn't get a second yes unless it was added
            // again.
            flying.erase(found);
            return true;
        }
    }
    return false;
}

}
