#pragma once

#include "developer/Cheats.h"

namespace ORVO {

// The whole menu, as it is now: languages and seasons come from the data.
std::vector<Cheat> MakeCheats();
// What needs the designers' levels, and was chosen before the login, is done after it. Called every frame.
void GoOnBehindTheDoor();

}
