/*
 * Time comes from the system's boot and real-time clocks until a switch is set; from then on two
 * atomic counters supply it, and they advance by the same step.
 */
#include "base/Clock.h"

#include <algorithm>
#include <atomic>
#include <ctime>

namespace ORVO::Clock {

namespace {

// Virtual time in microseconds. Workers may ask for the time, so it is atomic.
std::atomic<bool> isVirtual = false;
std::atomic<std::int64_t> virtualSinceStart = 0;
std::atomic<std::int64_t> virtualUtc = 0;

std::int64_t BootMicroseconds() {
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return std::int64_t(now.tv_sec) * 1000000 + now.tv_nsec / 1000;
}

const std::int64_t start = BootMicroseconds();

}

double SinceStart() {
    return double(isVirtual ? virtualSinceStart.load() : BootMicroseconds() - start) / 1e6;
}

std::int64_t Utc() {
    timespec now{};
    clock_gettime(CLOCK_REALTIME, &now);
    // Before 1970 and in ten thousand years nobody could reckon with it.
    constexpr std::int64_t day = 86400000, earliest = day, latest = 2932896 * day;
    return std::clamp(isVirtual ? virtualUtc / 1000 : std::int64_t(now.tv_sec) * 1000 + now.tv_nsec / 1000000,
                      earliest, latest);
}

void MakeVirtual(std::int64_t utc) {
    // The switch is set last, so that on a first call Utc and SinceStart still read the machine
    // here and virtual time carries on from it.
    std::int64_t now = utc ? utc : Utc();
    virtualSinceStart = std::int64_t(SinceStart() * 1e6);
    virtualUtc = now * 1000;
    isVirtual = true;
}

bool IsVirtual() { return isVirtual; }

void Advance(double seconds) {
    // Half a microsecond is added to round: 0.0000016 seconds become 2, not 1.
    std::int64_t step = std::int64_t(seconds * 1e6 + 0.5);
    virtualSinceStart += step;
    virtualUtc += step;
}

}
