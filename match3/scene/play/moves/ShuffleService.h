#pragma once

#include "platform/Routine.h"

namespace ORVO::Match3 {

class Match3Game;
struct ShuffledTiles;

// The pieces change places: when there is no move left, or when the player pays for it.
namespace ShuffleService {

// The rules have shuffled a board without moves.
Routine ShowShuffle(Match3Game& game, ShuffledTiles shuffled);

// A shuffle that was bought always mixes the board, if that can be done at all.
bool CanMix(const Match3Game& game);
bool ShuffleForPlayer(Match3Game& game); // false: nothing has happened

}

}
