#pragma once

#include "editor/grid/LevelDesign.h"

namespace ORVO::LevelEditor {

// Refuses a level that nobody can ever win, and says what to do about it: an empty board, goals whose pieces
// never come, gnomes that nobody can dig up.
void ValidateWinnable(const LevelDesign& design);

// Says where water cuts the way of new pieces off, and what helps; "" when it doesn't.
std::string WhatWaterParts(const LevelDesign& design);

// The cells of a board into which nothing can ever fall, also when all is cleared away. A board without any
// entry is a puzzle, and has none.
std::vector<Point> CellsThatStayEmpty(const Match3::LevelView& level);
std::string WhatStaysEmpty(const LevelDesign& design); // names them, and what helps; "" when there are none

// The first of the layouts in which the best moves win none of twenty games, or of ten when three seconds are
// over, as somebody plays them to whom the level is that hard. None when each is won, or that can't be found
// out.
std::optional<int> FindNeverWon(const LevelDesign& design, Match3::DifficultyLevel difficulty);

// What to do about that: they win it as soon as it is done. Something general when nothing was found.
std::string WhatWouldHelp(LevelDesign design, int layout, Match3::DifficultyLevel difficulty);

}
