#pragma once

namespace ORVO::Match3 {

class Match3Game;
class Tile;

// The animals have their turn after the player's: butterflies climb, and bunnies hop through the grass.
namespace CreatureService {

bool MoveButterflies(Match3Game& game); // false: nobody has to wait for any
void MoveBunnies(Match3Game& game);

// Shows a hop: the butterfly goes up, and what was there comes down. Their bubbles go with them.
void MoveButterfly(Tile& from, Tile& to);

}

}
