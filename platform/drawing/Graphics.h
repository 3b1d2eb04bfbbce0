#pragma once

#include "platform/drawing/DrawList.h"

namespace ORVO {

// Whatever talks to the graphics card.
namespace Graphics {

// Whether there are graphics. Without a window they come up off screen when they are first asked for.
bool Ready();
void Close();

// Draws a finished list, as the camera sees it, into a picture of that many pixels: what has changed since
// the last one. It stays there for `Show` and `Read`. What nobody will read can go straight into the window,
// which saves a copy.
enum class Target { Picture, Window };
void Paint(const DrawList& list, const Camera& camera, int width, int height, Target target);
void PaintAnew();   // the next one, all of it
void Show();        // in the window, unless it shows the same already
void StretchLast(); // the window has a new size, and shows the last picture whole until the next is there
PixelImage Read(Box part); // 0 to 1, from the lower left corner

inline bool WaitsForPages = true; // else it leaves out what isn't there yet
inline bool MissesPages = false;  // did so in the last frame

}

}
