#pragma once

#include "match3/model/ScoreMove.h"

namespace ORVO::Match3 {

// What gets its way when a move leaves it alone. These decide after a move has been found and before
// it is made. With `visual` the reach of boosters is worked out here, and what changes stays locked
// until the scene has shown it.

struct HoneyGrowth {
    TileInternal* HoneyTile = nullptr;
    TileInternal* NeighbourTile = nullptr;
    BlockerInternal* Honey = nullptr;
};
// Honey spreads by one tile.
std::optional<HoneyGrowth> GrowHoneyIfNoneWasRemoved(const ScoreMove& move, bool visual);

struct IvyGrowth {
    TileInternal* tile = nullptr;
    bool addLock = false; // it has hardened; otherwise it is new here
};
// Ivy spreads or hardens, up to two times.
std::vector<IvyGrowth> GrowIvyIfNoneWasRemoved(const ScoreMove& move, bool visual);

// Open fly traps close.
std::vector<BlockerInternal*> CloseFlyTrapIfWasNotHit(const ScoreMove& move, bool visual);

}
