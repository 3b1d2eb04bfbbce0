#pragma once

#include "editor/grid/LevelDesign.h"

namespace ORVO::LevelEditor {

// Refuses a level that nobody can ever win, and says what to do about it: an empty board, goals whose pieces
// never come, gnomes that nobody can dig up.
void ValidateWinnable(const LevelDesign& design);

// Says where water cuts the way of new pieces off, and what helps; "" when it doesn't.
std::string WhatWaterParts(const LevelDesign& design);

// Whether the best moves win one of twenty games of a level that is ready to be played. True also when that
// can't be found out within three seconds.
bool IsEverWon(const Match3::LevelView& level);

}
