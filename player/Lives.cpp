/*
 * Books missing lives back only when somebody asks: Recharge moves NextLifeTime on by one step per
 * life gained, and the other methods except Refill go through it first, so no timer runs.
 */
#include "player/Lives.h"

#include <algorithm>

namespace ORVO {

void Lives::Recharge(std::int64_t now) {
    int gained = 0;
    while (GetRealValue() + gained < GetMaxValue() && now > NextLifeTime) {
        NextLifeTime += RechargeTime();
        ++gained;
    }
    if (gained > 0)
        AddRealAndDisplay(gained);
    if (!AreFull()) // the clock may have been ahead when one was lost
        NextLifeTime = std::min(NextLifeTime, now + RechargeTime());
}

void Lives::Lose(int amount, std::int64_t now) {
    Recharge(now);
    amount = std::min(amount, GetRealValue());
    if (amount <= 0)
        return;
    bool wereFull = AreFull();
    ReduceValues(amount);
    if (wereFull && !AreFull())
        NextLifeTime = now + RechargeTime();
}

std::int64_t Lives::TimeTillNext(std::int64_t now) {
    Recharge(now);
    return AreFull() ? 0 : NextLifeTime - now;
}

std::int64_t Lives::TimeTillFull(std::int64_t now) {
    std::int64_t next = TimeTillNext(now);
    // With at most 5 lives, 2 left and 20 minutes each, that is the time till the next one plus 2
    // times 20 minutes.
    return AreFull() ? 0 : next + RechargeTime() * (GetMaxValue() - GetRealValue() - 1);
}

void Lives::Refill(int maximum) {
    SetMaxValue(maximum);
    AddRealAndDisplay(maximum);
}

}
