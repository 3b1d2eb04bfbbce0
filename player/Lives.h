#pragma once

#include "player/DisplayInt.h"

#include <cstdint>

namespace ORVO {

// The player's lives. Missing ones come back one at a time, also while the game is closed. Times are
// milliseconds of the server's clock.
class Lives : public DisplayInt {
public:
    explicit Lives(int start = 0, int maximum = 5) : DisplayInt(start, maximum) {}

    std::int64_t NextLifeTime = 0; // when the next one is due; of no meaning while they are full
    int RechargeMinutes = 20;

    bool AreFull() const { return GetRealValue() >= GetMaxValue(); }

    // Adds what has come back until now. Everything below does that first.
    void Recharge(std::int64_t now);
    void Lose(int amount, std::int64_t now);
    std::int64_t TimeTillNext(std::int64_t now);
    std::int64_t TimeTillFull(std::int64_t now);

    // The star pass allows more lives, and starts with all of them.
    void Refill(int maximum);

private:
    std::int64_t RechargeTime() const { return std::int64_t(RechargeMinutes) * 60000; }
};

}
