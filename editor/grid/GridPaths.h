#pragma once

#include "editor/grid/LevelDesign.h"

namespace ORVO::LevelEditor {

// The nearest cell straight below or above that holds anything; holes and tunnels are passed over.
std::optional<Point> GetTileBelow(const LevelDesign& design, Point from);
std::optional<Point> GetTileAbove(const LevelDesign& design, Point from);

// The way that something falls from there, and the way on which things get there: through wormholes, and over
// water where a lily pad or a stream carries them. It begins with that cell. An endless one is an `Error`.
Cells GetPathBelow(const LevelDesign& design, Point from);
Cells GetPathAbove(const LevelDesign& design, Point from);

}
