#pragma once

#include "match3/model/TileInternal.h"
#include "platform/Math.h"

namespace ORVO::Match3 {

// A blast that runs over the board from its origin: each tile glows and is hit when it gets there. Of the
// second list only the ground and the bubbles are hit. Speeds are cells a second.
void SendShockWave(Vec3 origin, float blastSpeed, const TileList& affected, const TileList& groundOnly);

}
