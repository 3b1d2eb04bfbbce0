/*
 * Adds to the common blocker hit what happens at one remaining layer: grass lets the bunny on its
 * tile appear, and a rock on level 101 starts its lesson 0.2 seconds later.
 */
#include "match3/scene/overlays/TallGrass.h"

#include "match3/scene/blocks/Bunny.h"
#include "match3/scene/controller/Match3Game.h"
#include "match3/scene/tiles/Tile.h"
#include "match3/scene/tutorials/Match3Tutorials.h"

namespace ORVO::Match3 {

void TallGrass::TakeHit() {
    Blocker::TakeHit();
    if (Layers == 1 && CurrentTile && CurrentTile->Bunny)
        CurrentTile->Bunny->Appear();
}

void Rock::TakeHit() {
    Blocker::TakeHit();
    if (Layers == 1 && Match3Game::Instance->CurrentLevel == 101) // the first level with rocks
        After(*this, 0.2, [] { Match3Tutorials::Instance->TutorialRocksCracked(); });
}

}
