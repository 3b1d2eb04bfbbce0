#pragma once

#include "match3/model/ScoreMove.h"
#include "platform/Routine.h"

#include <memory>

namespace ORVO::Match3 {

class Match3Game;

// Honey, ivy and fly traps use every move that leaves them alone. The rules decide that before the move has
// hit anything; this shows it.

Routine GrowHoney(Match3Game& game, std::shared_ptr<ScoreMove> move);
void GrowIvy(const ScoreMove& move);
void CloseFlyTraps(const ScoreMove& move);

}
