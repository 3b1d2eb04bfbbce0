#pragma once

#include "platform/Routine.h"

#include <vector>

namespace ORVO::Match3 {

// The reward for moves to spare: when a level is won, every booster left on the board goes off, the moves
// that are left become boosters too, and all of them pay coins.
namespace EndGameSequenceService {

Routine StartEndGameSequence();
// Hands over to the last screens; also when the player skips the rest.
void EndSequence();

// The radii of the boosters that moves have become and that are still on their way. A skip pays for them.
extern std::vector<int> BoostersToSpawn;

}

}
