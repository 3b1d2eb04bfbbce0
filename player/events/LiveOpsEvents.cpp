/*
 * Keeps the player's events in step with the calendar and moves them on after a level. `Link`
 * attaches the current definitions to the saved progress, `JoinEvents` retires what has ended and
 * lets the player into at most one more event, and `StepEvents` applies a result and returns what
 * was reached, by event id. They share `Progress` and `TiersPaid`: the first says how far the
 * player has come, the second how many tiers are settled, and a gap between the two is a reward
 * still owed.
 */
#include "player/events/LiveOpsEvents.h"

namespace ORVO {

// Designers may change a tier while somebody is on the way to it: one that lies behind them is paid with the
// next step, and none twice.
void PlayerEvent::Follow(const ORVO::LiveOpsEvent& definition) {
    LiveOpsEvent = definition;
    if (definition.Tiers.empty())
        return;
    // If the last tier is lowered from 30 to 20, a progress of 25 becomes 20.
    Progress = std::min(Progress, definition.Tiers.back().Amount);
    const bool pays = definition.EventType == LiveOpsEventType::Grower ||
                      definition.EventType == LiveOpsEventType::FirstTry;
    // Takes the tiers already reached as paid, but never the last one unless the event is
    // completed. With tiers at 5, 10 and 20, a progress of 12 gives 2; so does 20, and the last
    // tier is still paid at the next step. A count that exists is left alone, or a tier moved
    // behind the player would be lost.
    if (pays && !TiersPaid) // it is new, or of an older game, which didn't count them
        TiersPaid = Completed ? NumberOfTiers() : std::min(GetCurrentTierIndex(), NumberOfTiers() - 1);
}

// It waits for the next won level, also when the event is over.
static bool OwesTier(const PlayerEvent& event) {
    // Events without a count owe nothing. The bound is tested first, because `paid` may equal the
    // number of tiers and would then point past the end.
    const int paid = event.TiersPaid.value_or(event.NumberOfTiers());
    return paid < event.NumberOfTiers() && event.LiveOpsEvent.Tiers[paid].Amount <= event.Progress;
}

int PlayerEvent::GetCurrentTierIndex() const {
    // The count may be higher than the number of tiers if some have been removed since.
    if (TiersPaid)
        return std::min(*TiersPaid, NumberOfTiers());
    int reached = 0;
    for (int i = 0; i < NumberOfTiers(); ++i)
        if (LiveOpsEvent.Tiers[i].Amount <= Progress)
            reached = i + 1;
    return reached;
}

// Measures within the current tier. With tiers at 5 and 12 and a progress of 8, this is 3 of 7.
// After the last tier it stays full, at 7 of 7. Amounts must not fall from one tier to the next,
// as `std::clamp` needs an upper bound of at least 0.
PlayerEvent::Part PlayerEvent::GetCurrentTierProgress() const {
    if (LiveOpsEvent.Tiers.empty())
        return {};
    int tier = std::min(GetCurrentTierIndex(), NumberOfTiers() - 1);
    int before = tier == 0 ? 0 : LiveOpsEvent.Tiers[tier - 1].Amount;
    int total = LiveOpsEvent.Tiers[tier].Amount - before;
    return {std::clamp(Progress - before, 0, total), total};
}

bool PlayerEvent::IsFullGate() const {
    return LiveOpsEvent.EventType == LiveOpsEventType::Leaderboard && !Completed &&
           !LiveOpsEvent.Tiers.empty() && Progress >= LiveOpsEvent.Tiers.front().Amount;
}

std::vector<int> PlayerEvents::Link(const LiveOpsEvents& definitions) {
    std::vector<int> unknown;
    std::erase_if(Events, [&](PlayerEvent& event) {
        if (event.Onboarding) {
            event.Follow(definitions.OnboardingEvent);
            // `Follow` has just copied the calendar's dates over the event, so the player's own
            // window has to be put back afterwards.
            event.LiveOpsEvent.StartTime = OnboardingEvent.StartTime;
            event.LiveOpsEvent.EndTime = OnboardingEvent.EndTime;
            return false;
        }
        for (const LiveOpsEvent& definition : definitions.Events)
            if (definition.Id == event.Id) {
                event.Follow(definition);
                return false;
            }
        unknown.push_back(event.Id);
        return true;
    });
    return unknown;
}

// The pointer leads into the vector: joining or removing events makes it invalid. `JoinEvents`
// lets in no second event of a type, so the first match will do.
PlayerEvent* PlayerEvents::Find(LiveOpsEventType type) {
    for (PlayerEvent& event : Events)
        if (event.LiveOpsEvent.EventType == type)
            return &event;
    return nullptr;
}

PlayerEvent* PlayerEvents::FindById(int id) {
    for (PlayerEvent& event : Events)
        if (event.Id == id)
            return &event;
    return nullptr;
}

void JoinEvents(PlayerEvents& events, const LiveOpsEvents& calendar, int level, std::int64_t now,
                bool isOnLeaderBoard) {
    PlayerEvents::Window& own = events.OnboardingEvent;
    // A start in the future is forgotten, so that the onboarding event can begin again below.
    if (own.StartTime > now) // the clock was ahead
        own = {};
    std::erase_if(events.Events, [&](const PlayerEvent& event) {
        bool runs = event.LiveOpsEvent.StartTime <= now &&
                    (now <= event.LiveOpsEvent.EndTime || event.IsFullGate() || OwesTier(event));
        // Progress is kept in case the event comes back, for instance when the clock was wrong.
        // `join` looks for it there.
        if (!runs && event.Progress > 0)
            events.Past.push_back(event);
        return !runs;
    });
    constexpr std::size_t most = 10; // two rounds of each type
    if (events.Past.size() > most)
        events.Past.erase(events.Past.begin(), events.Past.end() - most);
    auto join = [&](const LiveOpsEvent& event, bool onboarding) {
        if (event.Tiers.empty() || level < event.MinLevel || now < event.StartTime || event.EndTime <= now ||
            events.Find(event.EventType) || events.FindById(event.Id) ||
            (isOnLeaderBoard && event.EventType == LiveOpsEventType::Leaderboard))
            return false;
        PlayerEvent mine = {.Id = event.Id, .Onboarding = onboarding, .ShowDialog = true};
        // An event known from before continues with its old progress and paid tiers, so none is
        // paid again. This has to come before `Follow`, which fits those values to the present
        // definition.
        std::erase_if(events.Past, [&](const PlayerEvent& past) {
            if (past.Id == event.Id)
                mine = past;
            return past.Id == event.Id;
        });
        mine.Follow(event);
        events.Events.push_back(std::move(mine));
        return true;
    };
    constexpr std::size_t mostAtOnce = 2; // the next waits until one has ended
    // A running leaderboard takes one of the two places, unless its gate is still in the list and
    // counted there already.
    const bool isBeyondGate = isOnLeaderBoard && !events.Find(LiveOpsEventType::Leaderboard);
    if (events.Events.size() + isBeyondGate >= mostAtOnce)
        return;
    if (own.StartTime == 0) {
        LiveOpsEvent first = calendar.OnboardingEvent;
        // The length stays, the start moves to now: 100 to 400 becomes 1000 to 1300 when it is
        // 1000. The end has to be moved first, as it needs the old start.
        first.EndTime += now - first.StartTime;
        first.StartTime = now;
        // The window is noted only after joining. A player below the minimum level gets another
        // chance at a later call.
        if (join(first, true)) {
            own = {first.StartTime, first.EndTime};
            return;
        }
    }
    for (const LiveOpsEvent& event : calendar.Events)
        if (join(event, false))
            return;
}

namespace {

// Needs at least one tier, which `StepEvents` makes sure of. When `counts` is false nothing is
// added, but tiers that are owed are still paid.
void StepGrower(PlayerEvent& event, bool counts, OrderedMap<int, EventRewardTier>& reached) {
    const std::vector<EventRewardTier>& tiers = event.LiveOpsEvent.Tiers;
    int paid = event.GetCurrentTierIndex();
    event.Progress = std::min(event.Progress + counts, tiers.back().Amount);
    // One step may pay several tiers. Their rewards are gathered in one entry, whose amount is
    // that of the last tier paid.
    while (paid < event.NumberOfTiers() && tiers[paid].Amount <= event.Progress) {
        const EventRewardTier& tier = tiers[paid++];
        EventRewardTier& due = reached[event.Id];
        due.Amount = tier.Amount;
        due.Rewards.insert(due.Rewards.end(), tier.Rewards.begin(), tier.Rewards.end());
    }
    event.TiersPaid = paid;
    if (paid == event.NumberOfTiers()) {
        event.Completed = true;
        event.ShowDialog = false; // nobody is invited any more
    }
}

}

OrderedMap<int, EventRewardTier> StepEvents(PlayerEvents& events, const LevelResult& level, int tries,
                                            std::int64_t now) {
    OrderedMap<int, EventRewardTier> reached;
    for (PlayerEvent& event : events.Events) {
        const std::vector<EventRewardTier>& tiers = event.LiveOpsEvent.Tiers;
        const bool isOver = event.LiveOpsEvent.EndTime < now;
        if (tiers.empty() || (isOver && !OwesTier(event)))
            continue;
        switch (event.LiveOpsEvent.EventType) {
        case LiveOpsEventType::Grower:
        case LiveOpsEventType::FirstTry:
            if (level.Won && !event.Completed) {
                const bool counts = event.LiveOpsEvent.EventType == LiveOpsEventType::Grower || tries == 1;
                StepGrower(event, counts && !isOver, reached);
            }
            break;
        case LiveOpsEventType::Stacker:
            if (!level.Won) {
                event.Progress = 0;
                break;
            }
            // Reports the tier held before this win, without rewards, and only then counts the
            // win. With tiers at 1 and 3, the win that lifts progress from 2 to 3 reports tier 1;
            // the next one reports tier 2.
            if (int held = event.GetCurrentTierIndex())
                reached.Set(event.Id, {held, {}});
            if (event.Progress < tiers.back().Amount)
                ++event.Progress;
            break;
        case LiveOpsEventType::Shuffle:
            if (level.Won && event.Progress < tiers.front().Amount)
                ++event.Progress;
            break;
        case LiveOpsEventType::Leaderboard:
            if (level.Won && !event.Completed && level.ColorBoosterTilesHit >= 1) {
                // Counts tiles, not wins, and stops at the gate: 45 plus 12 with a gate at 50
                // gives 50. That is enough for `IsFullGate`, which keeps the event beyond its end.
                event.Progress = std::min(event.Progress + level.ColorBoosterTilesHit, tiers.front().Amount);
                event.ShowDialog = true;
            }
            break;
        case LiveOpsEventType::PiggyBank:
        case LiveOpsEventType::StarPass: break; // they keep their progress in records of their own
        }
    }
    return reached;
}

}
