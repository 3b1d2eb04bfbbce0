#pragma once

#include "editor/grid/Brush.h"

#include <string>

namespace ORVO::LevelEditor {

// What the brush paints next, as the name of a sprite; "" for none.
std::string BrushPicture(const std::optional<LevelEditorObjectType>& type, int layers = 0);
// What tells it from others with the same picture: a smaller one beside it, or none, and how it is turned.
const char* BrushBadge(const LevelEditorObjectType& type);
float BrushTurn(const LevelEditorObjectType& type);

}
