#pragma once

#include "match3/model/LevelView.h"

#include <map>
#include <string>
#include <vector>

namespace ORVO::Match3 {

struct LevelInternal;

// A level of 9 × 8 cells that chance has made, with a few kinds of elements that it can hold. The same seed
// gives the same level; those of even numbers get no new pieces, and run out of moves. `elements` says which;
// without any, chance picks some three.
LevelView AnyLevel(int seed, std::vector<std::string> elements = {});
const std::vector<std::string>& LevelElements();

// Each kind of piece, in a level's words, plain and under each cover. Those that are numbered get this one.
std::vector<std::string> EachPiece(int number = 0);
// What stands on a cell, in the same words; "gone" for nothing.
std::string ThingsAt(const LevelInternal& level, Point cell);

// The game's own, by name; LEVEL=Locks in the environment leaves only that one.
std::map<std::string, LevelView> OwnLevels();

// So many seeds, from 0; FROM=5000 SEEDS=9000 in the environment tries those in their place.
std::vector<int> Seeds(int count);

}
