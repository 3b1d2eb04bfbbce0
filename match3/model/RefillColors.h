#pragma once

#include "match3/model/LevelInternal.h"

namespace ORVO::Match3 {

// The colour of a new block on the tile. It follows the weights of the level, evens out what the
// board has too much of, leans toward goals that lag behind, and now and then completes a match.
// With `noMatches` it avoids any line instead. Brown stands for a chestnut.
BlockColor GetRandomBlockColor(LevelInternal& level, const TileInternal& tile, bool noMatches,
                               bool noChestnuts);

}
