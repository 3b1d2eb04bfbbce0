#pragma once

#include "match3/model/LevelInternal.h"

namespace ORVO::Match3 {

// Lets everything fall and rise that has room to, and new blocks enter. On the visible board this
// only plans: every tile knows what is on its way to it, every view gets its path, and what is put
// on a tile gets there when its view lands. Elsewhere it is done when the call returns.
DroppedItems GetDroppingItems(LevelInternal& level);

// The same for the visible board, whose game then moves the views.
void UpdateGrid(LevelInternal& level);

// There, whether it may go on to the tile of that step now. Each tile is passed in the order that was
// planned, so that nobody ever waits for somebody who waits for them.
bool IsItsTurn(const LevelInternal& level, const Motion& item, int step);

}
