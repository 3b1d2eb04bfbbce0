#pragma once

#include "platform/Math.h"

namespace ORVO::Window {

// Makes the graphics of the window the present ones; without a window, opens some off screen. False
// when there are none.
bool OpenGraphics();
bool HasPictures(); // somebody wants to see them
bool IsShown();
Vec2 PixelSize();
void Swap(); // what was drawn becomes visible

}
