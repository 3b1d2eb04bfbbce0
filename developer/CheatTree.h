#pragma once

#include "developer/Cheats.h"

namespace ORVO {

// The whole menu, as it is now: languages and seasons come from the data.
std::vector<Cheat> MakeCheats();

}
