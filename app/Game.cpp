/*
 * Keeps the start options and registers the persistent canvases and scenes before it asks for the
 * first scene, which needs them registered.
 */
#include "app/Game.h"

#include "app/Canvases.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"

namespace ORVO {

namespace {

GameOptions chosen;

}

const GameOptions& Game::Options() { return chosen; }

void Game::Start(const GameOptions& options) {
    chosen = options;
    Localisation::Load();
    RegisterPersistentCanvases();
    RegisterAppScenes();
    Scenes::Load("Welcome");
}

void Game::End() {}

}
