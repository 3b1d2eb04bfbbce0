#include "backend/EventCalendar.h"

namespace ORVO {

LiveOpsEvents EventCalendar::At(std::int64_t now) const {
    LiveOpsEvents events{OnboardingEvent, {}};
    for (const Planned& planned : Events) {
        const std::int64_t latest = planned.Returns.Latest(now).Number;
        for (std::int64_t number = latest - 1; number <= latest + 1; ++number) {
            Recurring::Round round = planned.Returns.Get(number);
            LiveOpsEvent event = planned;
            event.Id = int(number) * 100 + planned.Id;
            event.StartTime = round.StartTime;
            event.EndTime = round.EndTime;
            events.Events.push_back(std::move(event));
        }
    }
    return events;
}

}
