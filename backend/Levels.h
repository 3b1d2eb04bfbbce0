#pragma once

#include "backend/levels/LevelFolder.h"

namespace ORVO {

struct Progress;

// The levels of the game, in the order in which they are played. What the level editor saves counts at once.
class Levels {
public:
    explicit Levels(const std::string& folder);

    int Count() const;

    // There is always one, also for a player who has won them all and waits for more.
    Json Get(int number) const;
    // Notes name and version of the level that the player has come to.
    void Name(Progress& progress) const;

private:
    LevelFolder folder;
};

}
