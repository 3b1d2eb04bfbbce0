#pragma once

#include "base/Json.h"

#include <string>

namespace ORVO {

// A level as its file has it: a line for each setting and for each row of the board, from the top, so that a
// change shows where it was made.
std::string LevelText(const Json& definition);

// The same for a level that was there before. What says the same as then keeps its form, whatever the order
// of its words and fields; a level that wasn't changed at all is `before`, byte by byte.
std::string LevelText(const Json& definition, const std::string& before);

// The editor fills the boards of a level and its difficulties, the game plays one of each. This gives the
// level that one too: its first board, and what is of medium difficulty.
void MakePlayable(Json& definition);

}
