#pragma once

#include <string>

namespace ORVO::Match3 {

class Match3Tile;

// Pictures of something that runs together with its like on the tiles beside it. The list of the art has
// sixteen of them, "name-0" to "name-15": above counts 1, right 2, below 4, left 8.
const Match3Tile& JoinedPictures(const std::string& name);

}
