#pragma once

#include "editor/grid/LevelDesign.h"

namespace ORVO::LevelEditor {

// Puts a level on the table, with its lower left corner in that of the grid. What can't be read, or lies
// outside, is left out. `onlyGrid` takes the kinds of its cells, their edges, entries and exits, and its
// paths.
LevelDesign ReadDesign(const Match3::LevelView& level, bool onlyGrid = false);

// The level as it is saved: everything counts from the lower left corner of what is used. To be played it has
// one board, with the cookies that are on the table; else one for each layout. An empty table is an `Error`.
Match3::LevelView WriteDesign(const LevelDesign& design, bool playing);
// The same for a part of the table, holes included.
Match3::LevelView WriteDesign(const LevelDesign& design, bool playing, LevelDesign::Rectangle part);

// All that lies on the table, also what no goal needs yet: to go on with later.
Match3::LevelView WriteUnfinished(const LevelDesign& design);

}
