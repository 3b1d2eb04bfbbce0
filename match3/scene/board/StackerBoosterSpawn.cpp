/*
 * Answers a player event: a started level goes on to its tutorials, any other is started for the
 * player.
 */
#include "match3/scene/board/StackerBoosterSpawn.h"

#include "match3/scene/controller/Match3Game.h"
#include "match3/scene/tutorials/Match3Tutorials.h"

namespace ORVO::Match3 {

void SpawnStackerEventBoosters(const PlayerEvent&) {
    if (Match3Game::Instance->LevelStarted)
        Match3Tutorials::Instance->AfterLevelTutorials();
    else
        Match3Game::Instance->StartLevelForPlayer();
}

}
