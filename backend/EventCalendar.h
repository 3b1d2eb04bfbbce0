#pragma once

#include "player/events/LiveOpsEvents.h"
#include "player/title/Recurring.h"

namespace ORVO {

// The events as designers write them in `assets/data/Events.json`. All of them come back, so some run whenever
// somebody plays.
struct EventCalendar {
    struct Planned : LiveOpsEvent {
        Recurring Returns; // makes the times, and a new event of each round

        template<class Archive> void Fields(Archive& a) {
            LiveOpsEvent::Fields(a);
            a("Returns", Returns);
        }
    };

    LiveOpsEvent OnboardingEvent;
    std::vector<Planned> Events;

    // What runs now, has been and comes next: the game learns of it only when it logs in.
    LiveOpsEvents At(std::int64_t now) const;

    template<class Archive> void Fields(Archive& a) { a("OnboardingEvent", OnboardingEvent)("Events", Events); }
};

}
