#pragma once

#include "base/Error.h"

#include <cstdint>

namespace ORVO {

// What comes round again and again: it begins on day `First` of every `Every` days, counted from 1970, and
// lasts some hours. So there is something going on whenever somebody plays, and nobody has to plan it.
struct Recurring {
    int Every = 7;
    int First = 0;
    int Hours = 24;

    struct Round {
        std::int64_t Number = 0;
        std::int64_t StartTime = 0, EndTime = 0; // in milliseconds
    };
    Round Get(std::int64_t number) const {
        constexpr std::int64_t hour = 3600000;
        std::int64_t start = (number * Every + First) * 24 * hour;
        return {number, start, start + Hours * hour};
    }
    // The last one that has begun.
    Round Latest(std::int64_t now) const { return Get((now / (24 * 3600000) - First) / Every); }
    // The one that runs, or else the next.
    Round Current(std::int64_t now) const {
        Round latest = Latest(now);
        return now <= latest.EndTime ? latest : Get(latest.Number + 1);
    }

    template<class Archive> void Fields(Archive& a) {
        a("Every", Every)("First", First)("Hours", Hours);
        if (Every <= 0)
            throw Error("Every is no number of days");
    }
};

}
