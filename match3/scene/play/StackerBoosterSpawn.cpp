#include "match3/scene/play/StackerBoosterSpawn.h"

#include "match3/scene/play/LevelVisit.h"
#include "match3/scene/play/Match3Game.h"
#include "match3/scene/play/StartBoosters.h"

namespace ORVO::Match3 {

void SpawnStackerEventBoosters(Match3Game& game, const PlayerEvent&) {
    if (game.LevelStarted)
        game.Boosters->AllPlaced();
    else
        game.Visit->StartLevelForPlayer();
}

}
