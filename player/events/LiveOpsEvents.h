#pragma once

#include "base/Json.h"
#include "player/Resource.h"

namespace ORVO {

enum class LiveOpsEventType { Grower, Stacker, Shuffle, FirstTry, PiggyBank, Leaderboard, StarPass };

struct EventRewardTier {
    int Amount = 0; // the progress at which it is reached
    Resources Rewards;

    template<class Archive> void Fields(Archive& a) { a("Amount", Amount)("Rewards", Rewards); }
};

// An event of the calendar. Times are milliseconds of the server's clock.
struct LiveOpsEvent {
    int Id = 0;
    LiveOpsEventType EventType = LiveOpsEventType::Grower;
    std::string SkinId;
    int MinLevel = 0; // from which a player takes part
    std::int64_t StartTime = 0;
    std::int64_t EndTime = 0;
    std::vector<EventRewardTier> Tiers; // by rising amount
    std::optional<int> Multiplier;

    template<class Archive> void Fields(Archive& a) {
        a("Id", Id)("EventType", EventType)("SkinId", SkinId)("MinLevel", MinLevel);
        a("StartTime", StartTime)("EndTime", EndTime)("Tiers", Tiers)("Multiplier", Multiplier);
    }
};

struct LiveOpsEvents {
    LiveOpsEvent OnboardingEvent; // runs once for each player, as long as from its start to its end
    std::vector<LiveOpsEvent> Events;

    template<class Archive> void Fields(Archive& a) {
        a("OnboardingEvent", OnboardingEvent)("Events", Events);
    }
};

// How far one player has come in one event.
struct PlayerEvent {
    int Id = 0;
    bool Completed = false;
    int Progress = 0;
    std::optional<int> TiersPaid; // of flowers and first tries
    bool Onboarding = false;
    bool ShowDialog = false;
    bool ShownProgressDialog = false;

    ORVO::LiveOpsEvent LiveOpsEvent; // its definition; not part of what is stored

    void Follow(const ORVO::LiveOpsEvent& definition);

    int NumberOfTiers() const { return int(LiveOpsEvent.Tiers.size()); }
    int GetCurrentTierIndex() const; // counted from 1; 0 before the first tier
    // All points for the leaderboard's gate are there: it waits for the player, also when the event is over.
    bool IsFullGate() const;
    // So much of so much of the tier that is next; after the last one that one stays.
    struct Part {
        int Amount = 0, Total = 1;
    };
    Part GetCurrentTierProgress() const;

    template<class Archive> void Fields(Archive& a) {
        a("Id", Id)("Completed", Completed)("Progress", Progress)("TiersPaid", TiersPaid);
        a("Onboarding", Onboarding)("ShowDialog", ShowDialog)("ShownProgressDialog", ShownProgressDialog);
    }
};

struct PlayerEvents {
    struct Window {
        std::int64_t StartTime = 0;
        std::int64_t EndTime = 0;

        template<class Archive> void Fields(Archive& a) { a("StartTime", StartTime)("EndTime", EndTime); }
    };

    Window OnboardingEvent;
    std::vector<PlayerEvent> Events;
    std::vector<PlayerEvent> Past; // the last ones: should the clock be put back, they go on where they were

    // Gives every entry its definition. Entries without one are taken out, and their ids returned.
    std::vector<int> Link(const LiveOpsEvents& definitions);
    PlayerEvent* Find(LiveOpsEventType type);
    const PlayerEvent* Find(LiveOpsEventType type) const {
        return const_cast<PlayerEvents*>(this)->Find(type);
    }
    PlayerEvent* FindById(int id);

    template<class Archive> void Fields(Archive& a) {
        a("OnboardingEvent", OnboardingEvent)("Events", Events)("Past", Past);
    }
};

// Takes out what is over, and lets the player into the next event that runs: one at a time, and never into
// two of a kind. Who is on a leaderboard doesn't need the gate to the next one.
void JoinEvents(PlayerEvents& events, const LiveOpsEvents& calendar, int level, std::int64_t now,
                bool isOnLeaderBoard = false);

struct LevelResult {
    bool Won = false;
    int Coins = 0;
    int ColorBoosterTilesHit = 0;
};

// Counts a finished level in every event that still runs. `tries` are those of the level, this one
// included. Returned are the tiers that the level reached, by event; for a stacker that held a tier
// before the win, the number of that tier.
OrderedMap<int, EventRewardTier> StepEvents(PlayerEvents& events, const LevelResult& level, int tries,
                                            std::int64_t now);

}
