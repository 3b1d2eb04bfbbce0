#pragma once

#include <string>

namespace ORVO {

struct GameOptions {
    int Seed = 0;          // of the rules' generator; 0 = from the clock
    std::string LevelFile; // a level definition that is played as a test level
    int LevelPlace = 0;    // that it has in the order of the game; 0: none
    bool Auto = false;     // the game plays itself
    int BestMoves = 100;   // of 100 that it makes then, like an ordinary person: see OrdinaryPlayer.h
    std::string FirstScene = "Welcome";
};

// The whole game, from the first scene on.
namespace Game {

void Start(const GameOptions& options);
const GameOptions& Options();

}

// Each area of the game names its scenes, and the templates that are asked for by name.
void RegisterAppScenes();
void RegisterWorldScenes();

}
