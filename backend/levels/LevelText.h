#pragma once

#include "base/Json.h"

#include <string>

namespace ORVO {

// A level as its file has it: a line for each setting and for each row of the board, from the top, so that a
// change shows where it was made.
std::string LevelText(const Json& definition);

// The editor fills the boards of a level and its difficulties, the game plays one of each. This gives the
// level that one too: its first board, and what is of medium difficulty.
void MakePlayable(Json& definition);

}
