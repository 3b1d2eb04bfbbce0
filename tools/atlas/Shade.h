#pragma once

#include "tools/atlas/Raster.h"

namespace ORVO::AtlasTool {

// The picture's outline, filled and soft, as large as the picture: the game lays it on the ground as the
// shadow.
Raster MakeShade(const Raster& picture);
constexpr float ShadeScale = 0.2f; // its pixels for each unit of the drawing: it is soft anyhow

}
