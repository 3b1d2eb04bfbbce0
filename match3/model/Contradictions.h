#pragma once

#include "match3/model/LevelInternal.h"

#include <optional>
#include <string>
#include <vector>

namespace ORVO::Match3 {

// What holds on every board that has come to rest, whatever has been played on it: nothing can fall and no
// line stands, the level knows of each lock, mower and hidden thing, and what a goal still waits for is
// there. Returns what doesn't hold; then a rule has lost or forgotten something, and perhaps nobody can win
// any more.
std::vector<std::string> FindContradictions(const LevelInternal& level);

// How many things for the goal are left on the board; none where more of them can come.
std::optional<int> GetAmountOnBoard(const LevelInternal& level, GoalType goal);

}
