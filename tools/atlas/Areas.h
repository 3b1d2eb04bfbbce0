#pragma once

#include "tools/atlas/Raster.h"

namespace ORVO::AtlasTool {

// The largest rectangle through which nothing shows: what lies behind it need not be painted.
Area FindSolid(const Raster& picture);
// Where all that is there stands, in pieces that don't overlap. None when hardly anything is empty.
std::vector<Area> FindInked(const Raster& picture);

}
