#pragma once

#include "player/PiggyBank.h"

#include <optional>

namespace ORVO {

// The piggy bank as designers write it in `assets/data/PiggyBank.json`. Everybody has one all the time: when
// its days are over, or a while after it was bought, the next begins, empty.
struct PiggyBankPlan : PiggyBankProgress {
    int Days = 14, RestDays = 3;

    std::int64_t RestTime() const { return RestDays * Day; }
    // At a login. `isPaid`: it has been bought, and waits to be opened.
    void Renew(std::optional<PiggyBankProgress>& bank, int level, bool isPaid, std::int64_t now) const;

    template<class Archive> void Fields(Archive& a) {
        PiggyBankProgress::Fields(a);
        a("Days", Days)("RestDays", RestDays);
    }

private:
    static constexpr std::int64_t Day = 24 * 3600000;
};

}
