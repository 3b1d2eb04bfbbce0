#pragma once

#include "match3/model/LevelInternal.h"

namespace ORVO::Match3 {

// Writes a board back as a level, which then begins where the board stands: with the moves left and
// what the goals have got. Bunnies, the difficulty and what a table cloth has collected are left out.
LevelView WriteLevel(const LevelInternal& level);

// The words for a block and for a blocker; "" for blocks without one. A lawn mower and a lock are
// written with their number in the level.
std::string WriteBlock(const BlockInternal& block, int lawnMowerNumber = 0);
std::string WriteBlocker(const BlockerInternal& blocker, int lockNumber = 0);

}
