#include "player/events/LiveOpsEvents.h"

namespace ORVO {

int PlayerEvent::GetCurrentTierIndex() const {
    int reached = 0;
    for (int i = 0; i < NumberOfTiers(); ++i)
        if (LiveOpsEvent.Tiers[i].Amount <= Progress)
            reached = i + 1;
    return reached;
}

PlayerEvent::Part PlayerEvent::GetCurrentTierProgress() const {
    if (LiveOpsEvent.Tiers.empty())
        return {};
    int tier = std::min(GetCurrentTierIndex(), NumberOfTiers() - 1);
    int before = tier == 0 ? 0 : LiveOpsEvent.Tiers[tier - 1].Amount;
    return {Progress - before, LiveOpsEvent.Tiers[tier].Amount - before};
}

bool PlayerEvent::IsFullGate() const {
    return LiveOpsEvent.EventType == LiveOpsEventType::Leaderboard && !Completed &&
           !LiveOpsEvent.Tiers.empty() && Progress >= LiveOpsEvent.Tiers.front().Amount;
}

std::vector<int> PlayerEvents::Link(const LiveOpsEvents& definitions) {
    std::vector<int> unknown;
    std::erase_if(Events, [&](PlayerEvent& event) {
        if (event.Onboarding) {
            event.LiveOpsEvent = definitions.OnboardingEvent;
            event.LiveOpsEvent.StartTime = OnboardingEvent.StartTime;
            event.LiveOpsEvent.EndTime = OnboardingEvent.EndTime;
            return false;
        }
        for (const LiveOpsEvent& definition : definitions.Events)
            if (definition.Id == event.Id) {
                event.LiveOpsEvent = definition;
                return false;
            }
        unknown.push_back(event.Id);
        return true;
    });
    return unknown;
}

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
    if (own.StartTime > now) // the clock was ahead
        own = {};
    std::erase_if(events.Events, [&](const PlayerEvent& event) {
        bool runs =
            event.LiveOpsEvent.StartTime <= now && (now <= event.LiveOpsEvent.EndTime || event.IsFullGate());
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
        std::erase_if(events.Past, [&](const PlayerEvent& past) {
            if (past.Id == event.Id)
                mine = past;
            return past.Id == event.Id;
        });
        mine.LiveOpsEvent = event;
        events.Events.push_back(std::move(mine));
        return true;
    };
    constexpr std::size_t mostAtOnce = 2; // the next waits until one has ended
    const bool isBeyondGate = isOnLeaderBoard && !events.Find(LiveOpsEventType::Leaderboard);
    if (events.Events.size() + isBeyondGate >= mostAtOnce)
        return;
    if (own.StartTime == 0) {
        LiveOpsEvent first = calendar.OnboardingEvent;
        first.EndTime += now - first.StartTime;
        first.StartTime = now;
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

void StepGrower(PlayerEvent& event, OrderedMap<int, EventRewardTier>& reached) {
    ++event.Progress;
    for (const EventRewardTier& tier : event.LiveOpsEvent.Tiers)
        if (tier.Amount == event.Progress) {
            if (&tier == &event.LiveOpsEvent.Tiers.back()) {
                event.Completed = true;
                event.ShowDialog = false; // nobody is invited any more
            }
            reached.Set(event.Id, tier);
            return;
        }
}

}

OrderedMap<int, EventRewardTier> StepEvents(PlayerEvents& events, const LevelResult& level, int tries,
                                            std::int64_t now) {
    OrderedMap<int, EventRewardTier> reached;
    for (PlayerEvent& event : events.Events) {
        const std::vector<EventRewardTier>& tiers = event.LiveOpsEvent.Tiers;
        if (event.LiveOpsEvent.EndTime < now || tiers.empty())
            continue;
        switch (event.LiveOpsEvent.EventType) {
        case LiveOpsEventType::Grower:
            if (level.Won && !event.Completed)
                StepGrower(event, reached);
            break;
        case LiveOpsEventType::FirstTry:
            if (level.Won && !event.Completed && tries == 1)
                StepGrower(event, reached);
            break;
        case LiveOpsEventType::Stacker:
            if (!level.Won) {
                event.Progress = 0;
                break;
            }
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
