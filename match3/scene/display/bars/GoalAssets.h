#pragma once

#include "match3/model/LevelView.h"

namespace ORVO {

struct Sprite;

}

namespace ORVO::Match3 {

const Sprite* GetGoalIcon(GoalType type, LevelDifficulty difficulty);

// These count down by themselves. Of the others pictures fly to the goal, and it counts up as they arrive.
bool IsNonFloaterGoal(GoalType type);
bool FliesToGoal(GoalType type); // a picture of what was collected; also some that count down

}
