#include "backend/EventCalendar.h"

#include <algorithm>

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

LiveOpsEvents EventCalendar::At(std::int64_t now, std::int64_t onboardingBegan) const {
    constexpr std::int64_t hour = 3600000;
    LiveOpsEvents events{OnboardingEvent, {}};
    std::int64_t firstRoundsEnd = 0;
    for (const PlannedEvent& event : Events)
        if (event.First && onboardingBegan != 0) {
            LiveOpsEvent& first = events.Events.emplace_back(event); // its id is no other round's
            first.StartTime = onboardingBegan + event.First->After * hour;
            first.EndTime = first.StartTime + event.First->Hours * hour;
            firstRoundsEnd = std::max(firstRoundsEnd, first.EndTime);
        }
    const std::int64_t secondDay = firstRoundsEnd + 24 * hour;
    for (const PlannedEvent& event : Events) {
        std::vector<LiveOpsEvent> rounds;
        event.AddRounds(rounds, now);
        for (LiveOpsEvent& round : rounds) {
            if (firstRoundsEnd != 0) {
                if (round.EndTime < secondDay) // not worth beginning
                    continue;
                if (round.StartTime < secondDay)
                    round.StartTime = firstRoundsEnd;
                round.MinLevel = std::min(round.MinLevel, event.LaterFrom.value_or(round.MinLevel));
            }
            events.Events.push_back(std::move(round));
        }
    }
    return events;
}

std::vector<Season> SeasonCalendar::At(std::int64_t now) const {
    std::vector<Season> seasons;
    for (const Planned<Season>& season : Seasons)
        season.AddRounds(seasons, now);
    return seasons;
}

template<class Event, class Plan> static std::optional<Event> FindRound(const Plan& plan, int id) {
    for (const Planned<Event>& event : plan)
        if (id >= MostPlanned && event.Id == id % MostPlanned)
            return event.Round(id / MostPlanned);
    return {};
}

std::optional<LiveOpsEvent> EventCalendar::Find(int id) const { return FindRound<LiveOpsEvent>(Events, id); }

std::optional<Season> SeasonCalendar::Find(int id) const { return FindRound<Season>(Seasons, id); }

}
