#pragma once

#include "editor/grid/LevelDesign.h"

namespace ORVO::LevelEditor {

// How much of it the level begins with; none for what comes into it only when it is played, of which the
// designer says how much is needed.
std::optional<int> CountOnBoard(const LevelDesign& design, Match3::GoalType type);

// The goals as they are played. Throws a `Refusal` when one of them can't be met, or is met at once.
std::vector<Match3::Goal> GetGoals(const LevelDesign& design);

}
