#pragma once

#include "match3/model/ScoreMove.h"

#include <vector>

namespace ORVO::Match3 {

// Points out a move to a player who hesitates: its blocks wiggle.
namespace HintService {

// Two colour boosters before everything, then the longest line, a colour booster, the largest booster. None
// when there is no move.
const ScoreMove* GetHintMatch(const std::vector<ScoreMove>& moves);

void ActiveHintEffect(const ScoreMove& hint);
void DeactivateHintEffect(const ScoreMove& hint);

}

}
