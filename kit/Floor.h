#pragma once

namespace ORVO {

// One at a time speaks to the player. Whatever opens by itself, and every lesson, asks first whether the
// floor is free; if it isn't, it waits, or comes another time.
//
// Whoever answers the back key, or blocks it or all input, has the floor, and needn't say so twice. So who
// has blocked the input until it is time to speak lets go before they ask.
bool IsFloorFree();

}
