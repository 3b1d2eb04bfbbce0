#pragma once

#include "editor/grid/Painting.h"

#include <string>

namespace ORVO::LevelEditor {

// What the brush paints, in the words that players know from the lessons.
std::string BrushWords(const LevelEditorObjectType& type, int layers);

// The same for what comes out of a mystery bag.
std::string BagWords(Match3::MysteryBagType type);

// Why a press there would change nothing; "" when it would.
std::string WhyNot(const LevelDesign& design, const Brush& brush, Point at);

}
