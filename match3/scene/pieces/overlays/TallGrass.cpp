/*
 * Both overlays let the base class take the hit first and react when exactly one layer is left,
 * the rock after a further 0.2 seconds.
 */
#include "match3/scene/pieces/overlays/TallGrass.h"

#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/collectables/Bunny.h"
#include "match3/scene/pieces/tiles/Tile.h"

namespace ORVO::Match3 {

void TallGrass::TakeHit() {
    Blocker::TakeHit();
    if (Layers == 1 && CurrentTile && CurrentTile->Bunny)
        CurrentTile->Bunny->Appear();
}

void Rock::TakeHit() {
    Blocker::TakeHit();
    if (Layers == 1)
        After(*this, 0.2, [] { Host().RockCracked(); });
}

}
