#pragma once

#include "match3/model/LevelInternal.h"

namespace ORVO::Match3 {

// Those that move by themselves at the end of a turn.

// Butterflies come in while their goal needs more of them; the others climb one tile, past the block
// above them, and fly away from the top. Returns the blocks that have moved.
DroppedItems MoveButterflies(LevelInternal& level);

// Bunnies whose grass has been cut short hop on through short grass. Says whether one did.
bool MoveBunnies(LevelInternal& level);

}
