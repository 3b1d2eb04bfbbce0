#include "backend/Terms.h"

#include "backend/Accounts.h"
#include "backend/Title.h"

#include <algorithm>

namespace ORVO {

namespace {

struct Begun {
    std::vector<int> Past, Now; // ids
};

Begun EventsOf(const PlayerRecords& player) {
    Begun begun;
    for (const PlayerEvent& event : player.Match3Events.Past)
        if (!event.Onboarding)
            begun.Past.push_back(event.Id);
    for (const PlayerEvent& event : player.Match3Events.Events)
        if (!event.Onboarding)
            begun.Now.push_back(event.Id);
    return begun;
}

Begun SeasonsOf(const PlayerRecords& player) {
    Begun begun;
    for (const PastSeason& season : player.StarPassState.Past)
        begun.Past.push_back(season.Id);
    if (player.StarPassState.IsInSeason())
        begun.Now.push_back(player.StarPassState.CurrentSeasonId);
    return begun;
}

template<class Event> const Event* FindById(const std::vector<Event>& events, int id) {
    auto found = std::find_if(events.begin(), events.end(), [&](const Event& one) { return one.Id == id; });
    return found != events.end() ? &*found : nullptr;
}

// A round that has been moved doesn't begin anew: it lies, at least partly, in days that the player has had.
// Of a season that is more than half, or nobody would have one for weeks.
template<class Event> void LayOver(std::vector<Event>& planned, const Event& own) {
    std::erase_if(planned, [&](const Event& round) {
        const std::int64_t begins =
            std::is_same_v<Event, Season> ? (round.StartTime + round.EndTime) / 2 : round.StartTime;
        return round.Id != own.Id && IsSameEvent(round.Id, own.Id) && own.StartTime < round.EndTime &&
               begins < own.EndTime;
    });
    if (const Event* same = FindById(planned, own.Id))
        planned[std::size_t(same - planned.data())] = own;
    else
        planned.push_back(own);
}

// `find` looks into the calendar for one that runs.
template<class Event, class Find>
void BringAll(const Begun& begun, const std::vector<Event>& own, std::vector<Event>& planned, Find find) {
    for (int id : begun.Past)
        if (const Event* kept = FindById(own, id))
            LayOver(planned, *kept);
    for (int id : begun.Now)
        if (const Event* kept = FindById(own, id))
            LayOver(planned, *kept);
        else if (std::optional<Event> found = FindById(planned, id) ? std::nullopt : find(id))
            LayOver(planned, *found);
}

template<class Event>
void KeepAll(const Begun& begun, std::vector<Event>& own, const std::vector<Event>& planned) {
    std::vector<Event> kept;
    for (const std::vector<int>* ids : {&begun.Past, &begun.Now})
        for (int id : *ids)
            if (const Event* event = FindById(planned, id))
                kept.push_back(*event);
    own = std::move(kept);
}

}

void Terms::Bring(const Account& account, Title& title) const {
    const PlayerRecords& player = account.Player;
    const std::int64_t then = account.Clock.Time, began = player.Match3Events.OnboardingEvent.StartTime;
    if (!Events.OnboardingEvent.Tiers.empty())
        title.Events.OnboardingEvent = Events.OnboardingEvent;
    BringAll(EventsOf(player), Events.Events, title.Events.Events,
             [&](int id) { return title.Calendar.Find(id, then, began); });
    BringAll(SeasonsOf(player), Seasons, title.StarPass.Seasons,
             [&](int id) { return title.Seasons.Find(id, then); });
    if (LeaderBoard) {
        std::vector<LeaderBoardPlan::Rival> rivals = std::move(title.LeaderBoard.Rivals);
        title.LeaderBoard = *LeaderBoard;
        title.LeaderBoard.Rivals = std::move(rivals); // of the next one
        title.LeaderBoardRewards = LeaderBoardRewards;
    }
    ORVO::ItemCatalog known = ItemCatalog;
    for (CatalogItem& item : title.ItemCatalog.Catalog)
        if (!known.Find(item.ItemId))
            known.Catalog.push_back(std::move(item)); // a reward of the new release may be one
    title.ItemCatalog = std::move(known);
    if (!UpgradeGroupSettings.UpgradeGroups.Empty())
        title.UpgradeGroupSettings = UpgradeGroupSettings;
}

void Terms::Keep(const PlayerRecords& player, const Title& title, std::int64_t now) {
    if (!title.Resting.empty()) // nobody can say now what has been begun
        return;
    const std::vector<PlayerEvent>& events = player.Match3Events.Events;
    const bool isNew =
        std::any_of(events.begin(), events.end(), [](auto& event) { return event.Onboarding; });
    Events.OnboardingEvent = isNew ? title.Events.OnboardingEvent : LiveOpsEvent();
    KeepAll(EventsOf(player), Events.Events, title.Events.Events);
    KeepAll(SeasonsOf(player), Seasons, title.StarPass.Seasons);
    LeaderBoard.reset();
    LeaderBoardRewards = {};
    if (player.LeaderBoard && player.LeaderBoard->GetState(now) != LeaderboardState::None) {
        LeaderBoard = title.LeaderBoard;
        LeaderBoard->Rivals.clear();
        LeaderBoardRewards = title.LeaderBoardRewards;
    }
}

}
