#pragma once

#include <cstdint>

namespace ORVO {

struct PlayerRecords;

namespace Rules {

// Whether a life goes with a level that is lost now. None does while lives are unlimited, nor when they were
// as the level was loaded.
bool LossCostsLife(const PlayerRecords& player, bool livesWereUnlimited, std::int64_t now);

}

}
