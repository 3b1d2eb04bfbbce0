#pragma once

#include "match3/model/LevelInternal.h"

namespace ORVO::Match3 {

// Opens a mystery bag: the tile gets one of the things that the level has put into its bags. Those
// that a goal asks for are added to what it needs.
void SpawnNewBlock(LevelInternal& level, TileInternal& tile);

}
