#pragma once

#include "match3/model/ScoreMove.h"

namespace ORVO::Match3 {

// What a match hits besides its own tiles.

// Lists a tile to be hit. A garden hose is always hit at its base, and once, wherever it is reached.
void AddTileOrHoseBase(Grid& grid, TileInternal* tile, TileList& tiles);

void SetAffectedFields(const ScoreMove& move, ScoreMatch& match);

// The blast of a booster. On boards without a picture, and where a rule looks ahead (`botOnly`), it
// sets off the boosters that it reaches, but not those that they reach; these are added to
// `triggeredBoosters`. `checkLocked` leaves out locked tiles without a block or with a booster.
void GetAllBoosterAffectedTiles(LevelInternal& level, const ScoreMatch* match, const TileInternal& booster,
                                TileList& triggeredBoosters, TileList& affected, TileList& unDestroyed,
                                bool botOnly, bool checkLocked);
void GetAllBoosterAffectedTiles(LevelInternal& level, ScoreMatch& match, const TileInternal& booster,
                                bool botOnly, bool checkLocked);

// The whole board: two colour boosters, or a boom box.
void GetDoubleColorBoosterAffectedTiles(LevelInternal& level, const ScoreMatch* match, TileList& affected,
                                        TileList& unDestroyed);

// What is hit around the tiles that a colour booster has matched.
TileList GetColorBoosterAffectedTiles(const ScoreMove& move, const ScoreMatch& match,
                                      const TileList& matchedTiles);

}
