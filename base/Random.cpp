/*
 * Draws numbers by stepping a 64-bit counter under a lock and mixing its bits.
 */
#include "base/Random.h"

namespace ORVO {

static std::uint64_t Mixed(std::uint64_t value) {
    value = (value ^ (value >> 30)) * 0xBF58476D1CE4E5B9ull;
    value = (value ^ (value >> 27)) * 0x94D049BB133111EBull;
    return value ^ (value >> 31);
}

void SharedRandom::Reseed(int seed) {
    std::lock_guard hold(lock);
    // Mixed, or neighbouring seeds would give the same numbers, one draw apart.
    state = Mixed(std::uint64_t(std::uint32_t(seed)) + 0x2545F4914F6CDD1Dull);
}

int SharedRandom::Draw(int from, int to) {
    std::lock_guard hold(lock);
    // Steps even when the range is empty, so each call moves the sequence on by one.
    state += 0x9E3779B97F4A7C15ull;
    if (to <= from)
        return from;
    std::uint64_t range = std::uint64_t(std::int64_t(to) - from);
    // The upper 32 bits serve as a fraction: half of 2^32 with a range of 10 gives from + 5.
    return int(from + std::int64_t(((Mixed(state) >> 32) * range) >> 32));
}

}
