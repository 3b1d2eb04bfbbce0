#pragma once

#include "platform/Routine.h"

namespace ORVO::Match3 {

// The pieces change places: when there is no move left, or when the player pays for it.
namespace ShuffleService {

// Looks for a move, and shuffles until there is one. A board that no shuffle can help is lost.
Routine ShuffleGridIfNeeded();

// A shuffle that was bought always mixes the board. False, and nothing has happened, when it can't.
bool ShuffleForPlayer();

}

}
