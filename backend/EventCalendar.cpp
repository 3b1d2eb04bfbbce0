#include "backend/EventCalendar.h"

namespace ORVO {

constexpr int MostPlanned = 100; // an id is the number of the round, and that of the event in two digits

template<class Event> Event Planned<Event>::Round(std::int64_t number) const {
    Recurring::Round round = Returns.Get(number);
    Event event = *this;
    event.Id = int(number) * MostPlanned + this->Id;
    event.StartTime = round.StartTime;
    event.EndTime = round.EndTime;
    return event;
}

template<class Event> void Planned<Event>::AddRounds(std::vector<Event>& events, std::int64_t now) const {
    const std::int64_t latest = Returns.Latest(now).Number;
    for (std::int64_t number = latest - 1; number <= latest + 1; ++number)
        events.push_back(Round(number));
}

LiveOpsEvents EventCalendar::At(std::int64_t now) const {
    LiveOpsEvents events{OnboardingEvent, {}};
    for (const Planned<LiveOpsEvent>& event : Events)
        event.AddRounds(events.Events, now);
    return events;
}

std::vector<Season> SeasonCalendar::At(std::int64_t now) const {
    std::vector<Season> seasons;
    for (const Planned<Season>& season : Seasons)
        season.AddRounds(seasons, now);
    return seasons;
}

template<class Event> static std::optional<Event> FindRound(const std::vector<Planned<Event>>& plan, int id) {
    for (const Planned<Event>& event : plan)
        if (id >= MostPlanned && event.Id == id % MostPlanned)
            return event.Round(id / MostPlanned);
    return {};
}

std::optional<LiveOpsEvent> EventCalendar::Find(int id) const { return FindRound(Events, id); }

std::optional<Season> SeasonCalendar::Find(int id) const { return FindRound(Seasons, id); }

}
