/*
 * Keeps the options of this run and starts the game with them: texts and story first, then the
 * scenes by name, then the first scene or a level file, and last the players that act by
 * themselves.
 */
#include "game/Game.h"

#include "game/AutoPlayer.h"
#include "game/AutoVisit.h"
#include "game/Canvases.h"
#include "game/Match3Scene.h"
#include "game/OrdinaryPlayer.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "story/StoryBook.h"

namespace ORVO {

namespace {

GameOptions chosen;

}

const GameOptions& Game::Options() { return chosen; }

void Game::Start(const GameOptions& options) {
    // Stored before all else, because PlayLevelFile and Startup read them back through Options().
    chosen = options;
    Localisation::Load();
    StoryBook::Instance().FollowPlayer();
    RegisterPersistentCanvases();
    RegisterAppScenes();
    RegisterWorldScenes();
    RegisterMatch3Scene();
    RegisterAutoVisit(); // tries what it finds only after the dialogs of a level
    if (options.LevelFile.empty())
        Scenes::Load(options.FirstScene);
    else
        PlayLevelFile(options.LevelFile);
    OrdinaryPlayer::Begin(options.BestMoves);
    if (options.Auto)
        AutoPlayer::Begin();
}

}
