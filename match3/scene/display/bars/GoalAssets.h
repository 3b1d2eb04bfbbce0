#pragma once

#include "match3/model/LevelView.h"

#include <array>

namespace ORVO {

struct Sprite;

}

namespace ORVO::Match3 {

const Sprite* GetGoalIcon(GoalType type, LevelDifficulty difficulty);
// Of a piece that counts in every colour; none for all others.
std::array<const Sprite*, 2> GetOtherColors(GoalType type);

}
