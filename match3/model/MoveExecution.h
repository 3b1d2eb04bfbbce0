#pragma once

#include "match3/model/ScoreMove.h"

namespace ORVO::Match3 {

// Makes moves and what follows from them on boards without a picture: hits everything, then puts the
// new boosters where their matches were. A line of four leaves one of radius 1, each further tile
// makes it bigger, up to 4.

void ExecuteMove(ScoreMove& move, bool initialMove);
// Matches that stand after a drop, within the move that led to them.
void ExecuteMatches(ScoreMove& move, std::vector<ScoreMatch>& matches, const DroppedItems& dropped);

// A swap leaves its booster where the player has moved the block to.
void SetNewBoosterTile(const ScoreMove& move, ScoreMatch& match);
// A later match leaves it where something has just come to rest, if it can.
void SetNewBoosterTile(ScoreMatch& match, const DroppedItems& dropped);
void AssignNewBoostersToTile(LevelInternal& level, const std::vector<ScoreMatch>& matches);

}
