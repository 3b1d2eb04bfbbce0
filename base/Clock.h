#pragma once

#include <cstdint>

namespace ORVO {

// What time it is, for the game and for its backend alike. Both clocks follow the machine, or, in
// tests and in a game without a window, only what `Advance` adds.
namespace Clock {

// In milliseconds, as dates are told.
constexpr std::int64_t Second = 1000, Minute = 60 * Second, Hour = 60 * Minute, Day = 24 * Hour;

// Seconds since the program started; goes on counting while the machine sleeps.
double SinceStart();

// Milliseconds since 1970, UTC.
std::int64_t Utc();

// From now on the clocks stand still until they are advanced. `utc` is the date to begin at;
// 0 keeps the present one.
void MakeVirtual(std::int64_t utc = 0);
bool IsVirtual();
void Advance(double seconds);

// 100 ns ticks since year 1, as some stored records want their dates.
constexpr std::int64_t TicksUntil1970 = 621355968000000000;
inline std::int64_t Ticks() { return Utc() * 10000 + TicksUntil1970; }
inline std::int64_t UtcOfTicks(std::int64_t ticks) { return (ticks - TicksUntil1970) / 10000; }

}

}
