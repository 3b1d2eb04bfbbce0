#pragma once

namespace ORVO::Match3 {

class Tile;

// The animals have their turn after the player's: butterflies climb, and bunnies hop through the grass.
namespace CreatureService {

void MoveButterflies();
void MoveBunnies();

// Shows a hop: the butterfly goes up, and what was there comes down. Their bubbles go with them.
void MoveButterfly(Tile& from, Tile& to);

}

}
