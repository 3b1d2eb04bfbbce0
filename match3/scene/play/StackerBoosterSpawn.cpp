#include "match3/scene/play/StackerBoosterSpawn.h"

#include "match3/scene/display/lessons/Match3Tutorials.h"
#include "match3/scene/play/Match3Game.h"

namespace ORVO::Match3 {

void SpawnStackerEventBoosters(const PlayerEvent&) {
    if (Match3Game::Instance->LevelStarted)
        Match3Tutorials::Instance->AfterLevelTutorials();
    else
        Match3Game::Instance->StartLevelForPlayer();
}

}
