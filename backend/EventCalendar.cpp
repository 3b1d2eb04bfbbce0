#include "backend/EventCalendar.h"

namespace ORVO {

static constexpr std::int64_t Day = 24 * 3600000, FirstMonday = 4 * Day;

LiveOpsEvents EventCalendar::At(std::int64_t now) const {
    LiveOpsEvents events;
    events.OnboardingEvent = OnboardingEvent;
    events.OnboardingEvent.EndTime = (OnboardingEvent.LastDay - OnboardingEvent.FirstDay + 1) * Day;
    const std::int64_t current = (now - FirstMonday) / (Days * Day);
    for (std::int64_t round = current - 1; round <= current + 1; ++round)
        for (const Planned& planned : Events) {
            LiveOpsEvent event = planned;
            event.Id = int(round) * 100 + planned.Id;
            const std::int64_t begin = FirstMonday + round * Days * Day;
            event.StartTime = begin + (planned.FirstDay - 1) * Day;
            event.EndTime = begin + planned.LastDay * Day;
            events.Events.push_back(std::move(event));
        }
    return events;
}

}
