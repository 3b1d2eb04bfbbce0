#pragma once

#include "match3/model/LevelView.h"

namespace ORVO {

struct Sprite;

}

namespace ORVO::Match3 {

const Sprite* GetGoalIcon(GoalType type, LevelDifficulty difficulty);

}
