#pragma once

#include "match3/model/LevelInternal.h"

namespace ORVO::Match3 {

// Things that appear in place of blocks that are on the board already.

// A full grower throws its blocks onto other tiles; all of them or, when there is too little room,
// none. Those that a goal or a lawn mower waits for are replaced last.
bool SpawnGrowingBlocks(LevelInternal& level, TileInternal& grower);
// The same for the first grower that can.
bool SpawnGrowingTiles(LevelInternal& level);

// Puts a colour booster on the model's board; none when there is no place for it.
TileInternal* SpawnColorBooster(LevelInternal& level);
// As many as have been earned.
void SpawnColorBoosters(LevelInternal& level);

// Where a booster may appear: not where the level forbids it nor on a block that a goal needs, as
// long as there is another place.
TileList GetPossibleBoosterSpawnTiles(LevelInternal& level);
TileList GetPossibleColorBoosterSpawnTiles(LevelInternal& level);
// Every plain block that can be moved.
TileList GetBoosterPossibleTiles(Grid& grid);

}
