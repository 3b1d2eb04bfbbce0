#pragma once

#include "player/events/LiveOpsEvents.h"
#include "player/events/StarPass.h"
#include "player/title/Recurring.h"

namespace ORVO {

// What designers have planned. All of it comes back, so something runs whenever somebody plays: `Returns`
// makes the times, and a new event or season of each round. Its id says on which day it begins: with another
// `Every` or `First` it is the same one still, and no later one gets it.
template<class Event> struct Planned : Event {
    Recurring Returns;

    Event Round(const Recurring::Round& round) const;
    void AddRounds(std::vector<Event>& events, std::int64_t now) const; // the last, this one and the next

    template<class Archive> void Fields(Archive& a) {
        Event::Fields(a);
        a("Returns", Returns);
    }
};

struct PlannedEvent : Planned<LiveOpsEvent> {
    // Players meet it at first on a day of their own: so many hours after their onboarding event began.
    struct FirstRound {
        int After = 0, Hours = 24;

        template<class Archive> void Fields(Archive& a) { a("After", After)("Hours", Hours); }
    };
    std::optional<FirstRound> First;
    std::optional<int> LaterFrom; // the level that is enough once the first rounds are over

    template<class Archive> void Fields(Archive& a) {
        Planned<LiveOpsEvent>::Fields(a);
        a("First", First)("LaterFrom", LaterFrom);
    }
};

// The events of `assets/data/Events.json`.
struct EventCalendar {
    LiveOpsEvent OnboardingEvent;
    std::vector<PlannedEvent> Events;

    // What runs now, has been and comes next: the game learns of it only when it logs in. Whose onboarding
    // event has begun first meets the events one after the other, and then takes part in everybody's: in the
    // round that runs, or in the next at once when that one is nearly over.
    LiveOpsEvents At(std::int64_t now, std::int64_t onboardingBegan = 0) const;
    // Of any time. Older games didn't write down the day: then it is the one in which the player was `then`.
    std::optional<LiveOpsEvent> Find(int id, std::int64_t then, std::int64_t onboardingBegan) const;

    template<class Archive> void Fields(Archive& a) {
        a("OnboardingEvent", OnboardingEvent)("Events", Events);
    }
};

// The seasons of `assets/data/StarPass.json`.
struct SeasonCalendar {
    std::vector<Planned<Season>> Seasons;
    int CoinsForOwned = 300; // in place of each thing that a player has already, whatever brings it again

    std::vector<Season> At(std::int64_t now) const;
    std::optional<Season> Find(int id, std::int64_t then) const; // the same

    template<class Archive> void Fields(Archive& a) { a("Seasons", Seasons)("CoinsForOwned", CoinsForOwned); }
};

// Whether two rounds are of the same event, or season.
bool IsSameEvent(int id, int other);

}
