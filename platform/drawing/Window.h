#pragma once

#include "platform/drawing/Changes.h"

#include <optional>
#include <span>

namespace ORVO::Window {

// Makes the graphics of the window the present ones; without a window, opens some off screen. False
// when there are none.
bool OpenGraphics();
bool HasPictures(); // somebody wants to see them
bool IsShown();
Vec2 PixelSize();
int SizeChanges();      // so far
void OutliveRefusals(); // X would end the program at the first request that it refuses

// How many pictures ago the one was shown that the next one is painted over; 0 when that is lost. None where
// the system doesn't tell.
std::optional<int> PictureAge();
bool KeepsPicture(); // the last one can be read there, also when the window has another size now
// Since they were asked last:
bool WasUncovered();                                    // what the window showed may be gone
bool LostGraphics();                                    // other programs needed the card, as on a phone
void Show(std::span<const Changes::Part> changed = {}); // what was drawn becomes visible: there, or all of it

}
