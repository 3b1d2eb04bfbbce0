#pragma once

#include "match3/model/ScoreMove.h"

namespace ORVO::Match3 {

// What a move was worth that has been tried out on its copy of the board.

// Its hits, without those that an open goal counts; more when it set off several boosters.
void AddTileScore(ScoreMove& move);

// How far it brings an open goal.
double GetMissionScore(ScoreMove& move, const Goal& goal);

}
