#pragma once

#include "match3/model/Kinds.h"
#include "platform/Math.h"

#include <string>
#include <string_view>

namespace ORVO {

struct Sprite;

}

namespace ORVO::Match3 {

// "block/key" gives "block/key-red".
std::string InColor(std::string_view picture, BlockColor color);
Color ColorOf(BlockColor color); // of crumbs, trails and whatever takes on a piece's colour
const Sprite* PictureOf(BlockColor color, LevelDifficulty difficulty); // its piece
// On hard levels red is a chilli.
inline bool IsRedAChilli(LevelDifficulty difficulty) { return difficulty != LevelDifficulty::Normal; }

}
