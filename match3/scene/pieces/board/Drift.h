#pragma once

#include "platform/Tween.h"

namespace ORVO::Match3 {

class Tile;

constexpr double DriftTime = 0.5;

// The water carries something along: to the next tile or, at the end of the stream, back to its start.
Sequence Drift(SceneObject& object, const Tile& from, const Tile& to);

}
