#pragma once

#include <cstdint>

namespace ORVO {

// What nobody shall foresee, and no seed governs: which id an account gets, and with it its rivals; where an
// attempt at a level hides its things. Only tests put another generator here, to find the same each time.
// Tickets and passwords never come from here.
extern std::uint32_t (*Chance)();

}
