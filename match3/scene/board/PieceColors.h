#pragma once

#include "match3/model/Kinds.h"
#include "platform/Math.h"

namespace ORVO {

struct Sprite;

}

namespace ORVO::Match3 {

Color ColorOf(BlockColor color);           // of crumbs, trails and whatever takes on a piece's colour
const Sprite* PictureOf(BlockColor color); // its piece

}
