#pragma once

#include "match3/model/TileInternal.h"
#include "platform/Math.h"

namespace ORVO::Match3 {

// A blast that runs over the board from its origin: each tile glows and is hit when it gets there. Of the
// second list only the ground and the bubbles are hit. Speeds are cells a second.
void SendShockWave(Vec3 origin, float blastSpeed, const TileList& affected, const TileList& groundOnly);
// One that reaches the last of them within the time of a blast.
void SendShockWaveOverBoard(Vec3 origin, const TileList& affected, const TileList& groundOnly);

// Seconds from a blast until its place begins to fill.
constexpr float BlastTime = 0.4f;

}
