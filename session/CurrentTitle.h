#pragma once

#include "player/title/TitleData.h"

namespace ORVO {

// What is the same for every player, as the last login brought it.
TitleData& CurrentTitle();

}
