#pragma once

#include "match3/model/LevelInternal.h"

namespace ORVO::Match3 {

// The tiles that a firework's three rockets fly to: keys first, then what the goals need, then
// blockers, then anything. Never those on their way to which other rockets are already.
TileList SelectTargets(LevelInternal& level, const TileList& fireworksTriggered);

}
