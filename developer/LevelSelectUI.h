#pragma once

namespace ORVO::LevelSelectUI {

// Asks for a level's number, and leads to its start.
void Open();

}
