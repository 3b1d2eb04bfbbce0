#pragma once

#include "platform/drawing/DrawList.h"

namespace ORVO {

// Whatever talks to the graphics card.
namespace Graphics {

// Draws over the finished picture of a frame, with OpenGL: for what lies above the whole game, like the
// developers' menu (see also InputStage::Above).
inline void (*Above)(Vec2 pixels) = nullptr;

// Whether there are graphics. Without a window they come up off screen when they are first asked for.
bool Ready();
void Close();

// Draws a finished list, as the camera sees it, into a picture of that many pixels. It stays there for
// `Show` and `Read`.
void Paint(const DrawList& list, const Camera& camera, int width, int height);
void PaintAbove();
void Show();               // in the window
PixelImage Read(Box part); // 0 to 1, from the lower left corner

}

}
