#pragma once

#include "developer/Cheats.h"

namespace ORVO {

// The whole menu, as it is now: languages and seasons come from the data.
std::vector<Cheat> MakeCheats();
// A test level that was chosen before the login is played after it. Called every frame.
void GoOnBehindTheDoor();

}
