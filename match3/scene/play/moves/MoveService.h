#pragma once

#include "match3/model/TileInternal.h"

namespace ORVO::Match3 {

// Makes the player's moves: swaps two neighbours, or sets off a booster that was tapped twice.
namespace MoveService {

// The same tile twice for a double tap. A swap that makes nothing is shown, undone and costs nothing. False
// when the move was refused.
bool AttemptToMakeMove(TileInternal& from, TileInternal& to);

}

}
