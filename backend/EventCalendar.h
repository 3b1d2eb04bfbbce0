#pragma once

#include "player/events/LiveOpsEvents.h"

namespace ORVO {

// The plan of the events, as designers write it in `assets/data/Calendar.json`: by days, in a round that
// begins anew when it has ended. So events run on any day on which somebody plays.
struct EventCalendar {
    // An event of the plan has days in place of times, and an `Id` below 100.
    struct Planned : LiveOpsEvent {
        int FirstDay = 1, LastDay = 1; // both belong to it

        template<class Archive> void Fields(Archive& a) {
            a("FirstDay", FirstDay)("LastDay", LastDay);
            LiveOpsEvent::Fields(a);
        }
    };

    int Days = 14;           // of a round, whose first is a Monday
    Planned OnboardingEvent; // of its days only the number counts
    std::vector<Planned> Events;

    // The events of the round that runs, and of those around it: the game learns of them only when it logs
    // in.
    LiveOpsEvents At(std::int64_t now) const;

    template<class Archive> void Fields(Archive& a) {
        a("Days", Days)("OnboardingEvent", OnboardingEvent)("Events", Events);
    }
};

}
