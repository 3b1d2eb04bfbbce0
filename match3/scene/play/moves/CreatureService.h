#pragma once

namespace ORVO::Match3 {

// The animals have their turn after the player's: butterflies climb, and bunnies hop through the grass.
namespace CreatureService {

void MoveButterflies();
void MoveBunnies();

}

}
