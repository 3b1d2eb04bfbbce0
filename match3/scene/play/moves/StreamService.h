#pragma once

#include "platform/Tween.h"

namespace ORVO::Match3 {

class Tile;

// The water of a level carries everything on it one tile on, at the end of each turn.
namespace StreamService {

void MoveStreams();

// Shows it for one thing: to the next tile or, at the end of the stream, back to its start.
Sequence Drift(SceneObject& object, const Tile& from, const Tile& to);

}

}
