#pragma once

#include "match3/model/LevelInternal.h"

namespace ORVO::Match3 {

// Makes the board of a level. A level with a seed starts the attempt's generator from it, so that it
// begins and goes on the same each time. What can't be read or played throws an `Error` that names
// the cell or the field.
std::shared_ptr<LevelInternal> BuildLevel(const LevelView& view, PlayType playType,
                                          std::shared_ptr<LevelAttempt> attempt);

// The words of cells that say nothing where they stand, each with its cell: misspelt, as a rule. The game
// passes over them.
std::vector<std::string> UnreadWords(const LevelView& view);

}
