/*
 * Turns repeating plans into events and seasons with times, and rebuilds a round from its id. At
 * collects the rounds around now; for events it first adds a new player's own rounds and fits
 * everybody's in behind them. Find goes the other way and splits the id into day and event number,
 * so both directions depend on the same id layout.
 */
#include "backend/EventCalendar.h"

#include <algorithm>

namespace ORVO {

constexpr int MostPlanned = 100; // an id is the day of the round, and the number of the event in two digits
constexpr std::int64_t Day = 24 * 3600000;

bool IsSameEvent(int id, int other) { return id % MostPlanned == other % MostPlanned; }

template<class Event> Event Planned<Event>::Round(const Recurring::Round& round) const {
    Event event = *this;
    // A start on day 20000 gives event 3 the id 2000003. The planned Id has to stay below 100, or
    // it would spill into the day.
    event.Id = int(round.StartTime / Day) * MostPlanned + this->Id;
    event.StartTime = round.StartTime;
    event.EndTime = round.EndTime;
    return event;
}

template<class Event> void Planned<Event>::AddRounds(std::vector<Event>& events, std::int64_t now) const {
    const std::int64_t latest = Returns.Latest(now).Number;
    for (std::int64_t number = latest - 1; number <= latest + 1; ++number)
        events.push_back(Round(Returns.Get(number)));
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
            // With the first rounds over at hour 48, a round of hours 30 to 60 is dropped, one of
            // 40 to 80 becomes 48 to 80, and one from hour 70 is brought forward to 48. Ids keep
            // the planned day.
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

template<class Event, class Plan>
static std::optional<Event> FindRound(const Plan& plan, int id, std::int64_t then) {
    constexpr int mostRounds = 10000; // which older games counted: a day is a higher number
    for (const Planned<Event>& event : plan)
        if (id >= MostPlanned && IsSameEvent(id, event.Id)) {
            const int day = id / MostPlanned;
            // Id 1203 holds the count 12, so `then` decides; id 2000003 is looked up at the start
            // of day 20000.
            Event found = event.Round(event.Returns.Latest(day < mostRounds ? then : day * Day));
            if (day >= mostRounds) { // it began then, whatever is planned now
                // Has to come before StartTime changes: the end moves as far as the start, and the
                // round keeps its length.
                found.EndTime += day * Day - found.StartTime;
                found.StartTime = day * Day;
            }
            found.Id = id;
            return found;
        }
    return {};
}

std::optional<LiveOpsEvent> EventCalendar::Find(int id, std::int64_t then,
                                                std::int64_t onboardingBegan) const {
    // Without an onboarding there are no first rounds, and FindRound takes no id below 100, so
    // nothing is found.
    if (id < MostPlanned) // of the player's first days
        for (const LiveOpsEvent& event : At(onboardingBegan, onboardingBegan).Events)
            if (event.Id == id)
                return event;
    return FindRound<LiveOpsEvent>(Events, id, then);
}

std::optional<Season> SeasonCalendar::Find(int id, std::int64_t then) const {
    return FindRound<Season>(Seasons, id, then);
}

}
