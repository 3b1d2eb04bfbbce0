#pragma once

#include "base/Json.h"

#include <string>
#include <vector>

namespace ORVO {

struct Progress;

// The levels of the game, in the order in which they are played: one definition a file, by file name.
class Levels {
public:
    explicit Levels(const std::string& folder);

    int Count() const { return int(files.size()); }

    // There is always one, also for a player who has won them all and waits for more.
    Json Get(int number) const;
    // Notes name and version of the level that the player has come to.
    void Name(Progress& progress) const;

private:
    std::vector<std::string> files;
};

}
