#pragma once

#include "platform/Drawing.h"

// What lies before what: the board behind the interface, the canvases that outlive scenes before it.
namespace ORVO::Layers {

inline constexpr Layer Match3{1}, Match3Shuffle{2}, Match3Effects{3};
inline constexpr Layer UIEffects{51}, Events{52}, Shop{53}, Currency{54}, Tutorial{55}, Doors{56};

}
