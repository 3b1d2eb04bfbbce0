#include "match3/scene/pieces/overlays/TallGrass.h"

#include "match3/scene/display/lessons/Match3Tutorials.h"
#include "match3/scene/pieces/collectables/Bunny.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/Match3Game.h"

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
