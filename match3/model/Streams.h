#pragma once

#include "match3/model/LevelInternal.h"

namespace ORVO::Match3 {

// Carries everything on the water one tile on: blocks, bubbles, blockers and lily pads. Returns the
// blocks that have moved.
DroppedItems MoveStreams(LevelInternal& level);

}
