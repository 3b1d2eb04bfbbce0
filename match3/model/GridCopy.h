#pragma once

#include "match3/model/LevelInternal.h"

namespace ORVO::Match3 {

// A copy of the board on which moves can be tried out, also on another thread. Taken on the thread
// that changes the board.
std::shared_ptr<LevelInternal> GetGridCopy(const LevelInternal& level);

// Works out, from what the player can see, where the hidden objects can still be.
void SetPotentialHiddenObjectTiles(LevelInternal& level);

}
