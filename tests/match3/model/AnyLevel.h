#pragma once

#include "match3/model/LevelView.h"

#include <map>
#include <string>
#include <vector>

namespace ORVO::Match3 {

// A level of 9 × 8 cells that chance has made, with a few kinds of elements that it can hold. The same seed
// gives the same level; those of even numbers get no new pieces, and run out of moves. `elements` says which;
// without any, chance picks some three.
LevelView AnyLevel(int seed, std::vector<std::string> elements = {});
const std::vector<std::string>& LevelElements();

// The game's own, by name; LEVEL=Locks in the environment leaves only that one.
std::map<std::string, LevelView> OwnLevels();

// So many seeds, from 0; FROM=5000 SEEDS=9000 in the environment tries those in their place.
std::vector<int> Seeds(int count);

}
