#pragma once

#include <cstdint>

namespace ORVO::BackendSession {

// The server's clock, in milliseconds since 1970. All timers of the game follow it.
std::int64_t GetServerTimeMilliseconds();

}
