#pragma once

#include "platform/drawing/DrawList.h"

namespace ORVO {

// Stretches a picture over a rectangle, its borders kept as wide as they are drawn: corners stay as they
// are, edges are stretched along. `unit` is the size of one of the picture's pixels.
void DrawSliced(DrawList& list, const Sprite& picture, const Box& target, float unit, Color color);
// Repeats it from the lower left corner.
void DrawTiled(DrawList& list, const Sprite& picture, const Box& target, float unit, Color color);
// A round picture of beams, without the empty places between them.
void DrawBeams(DrawList& list, const Sprite& picture, const Box& target, int count, Color color);
// The part of it that a clock's hand has passed.
void DrawSector(DrawList& list, const Sprite* picture, const Box& target, float fraction, Color color);

}
