#pragma once

#include <cstdint>
#include <mutex>

namespace ORVO {

// The generator behind everything that the rules leave to chance. One seed gives the same game on
// every machine, so the numbers and their reduction to a range are our own. The workers that rank
// moves draw from it too: each draw is one step under its lock.
//
// What only looks or sounds different each time uses `EngineRandom` instead, so that it never
// disturbs a seeded level.
class SharedRandom {
public:
    explicit SharedRandom(int seed = 0) { Reseed(seed); }

    void Reseed(int seed);

    // A whole number from `from` up to, but without, `to`; `from` itself when both are equal.
    int Draw(int from, int to);

private:
    std::mutex lock;
    std::uint64_t state = 0;
};

}
