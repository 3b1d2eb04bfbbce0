#pragma once

#include "backend/levels/LevelFolder.h"

#include <functional>

namespace ORVO {

struct Progress;

// The levels of the game, in the order in which they are played. What the level editor saves counts at once.
class Levels {
public:
    // What is wrong with a level is told there, each time that somebody wants it.
    Levels(const std::string& folder, std::function<void(const std::string&)> log);

    int Count() const;

    // A player who has won them all gets the last one, and waits for more. Null when the file is missing or
    // damaged: then that level can't be played, and nothing else suffers.
    Json Get(int number) const;
    // Notes name and version of the level that the player has come to.
    void Name(Progress& progress) const;

private:
    LevelFolder folder;
    std::function<void(const std::string&)> log;
};

}
