#pragma once

#include "match3/model/LevelInternal.h"

namespace ORVO::Match3 {

// A level is won when each of its goals has been met. Only the first goal of a type counts.

// That a hit on the block counts for.
std::optional<GoalType> GetGoalType(const BlockInternal* block);

Goal* GetGoalByGoalType(LevelInternal& level, std::optional<GoalType> type);
inline const Goal* GetGoalByGoalType(const LevelInternal& level, std::optional<GoalType> type) {
    return GetGoalByGoalType(const_cast<LevelInternal&>(level), type);
}
int GetStillNeededFromGoal(const LevelInternal& level, GoalType type);

// Counts one more, with the view that flies to the display. False when no goal needs it, and always
// on a copy of the board.
bool CollectGoal(LevelInternal& level, std::optional<GoalType> type, VisualBlock* block = nullptr);
// The board has grown more of something that still has to be collected.
void IncreaseGoal(LevelInternal& level, GoalType type);

// From 0 to 1. Falling objects count by how far they have come, hidden ones by what has been dug up.
double GetGoalCompletionPercentage(const Goal& goal, LevelInternal& level);

// Whether a goal is waiting for this view, which begins its flight now.
bool IsGoalBlockBeingCollect(LevelInternal& level, VisualBlock* block);

}
