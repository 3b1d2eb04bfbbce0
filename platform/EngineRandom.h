#pragma once

#include "platform/Math.h"

#include <vector>

namespace ORVO {

// Chance for what only looks and sounds: never for the rules of the board (see SharedRandom).
// On the main thread only.
namespace EngineRandom {

void Seed(int seed);
float Real(float least, float most); // both ends included
int Below(int count);                // 0 up to, without, `count`
inline bool Coin() { return Below(2) == 0; }
Vec2 InCircle(); // within radius 1
template<class T> T& Pick(std::vector<T>& list) { return list[Below(int(list.size()))]; }
template<class T> const T& Pick(const std::vector<T>& list) { return list[Below(int(list.size()))]; }

}

}
