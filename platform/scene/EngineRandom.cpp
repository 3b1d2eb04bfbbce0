/*
 * Draws repeatable pseudo-random numbers: each draw advances one shared state, so floats, whole
 * numbers and points come from the same sequence.
 */
#include "platform/EngineRandom.h"

#include <cstdint>

namespace ORVO::EngineRandom {

static std::uint64_t state = 1;

static std::uint32_t Next() {
    state += 0x9E3779B97F4A7C15ull;
    std::uint64_t mixed = (state ^ (state >> 30)) * 0xBF58476D1CE4E5B9ull;
    mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EBull;
    return std::uint32_t(mixed >> 32);
}

void Seed(int seed) { state = std::uint32_t(seed); }

float Real(float least, float most) { return float(least + (double(most) - least) * Next() / 0xFFFFFFFFu); }

// Scales a draw into 0 to count - 1: 0x80000000 with count 6 gives 3.
int Below(int count) { return count > 0 ? int(std::uint64_t(Next()) * std::uint32_t(count) >> 32) : 0; }

Vec2 InCircle() {
    for (;;) {
        Vec2 point = {Real(-1, 1), Real(-1, 1)};
        if (point.Length() <= 1)
            return point;
    }
}

}
