/*
 * Books what a player gains, pays and reaches into the PlayerRecords that are passed in; the time
 * comes from the caller as `now`. Rewards and catalog items end in a few small steps that raise a
 * currency, an item count or the end of a buff, and what can't be booked here is handed back as
 * claims. A finished level steps the events first, then pays, moves to the next level and looks
 * for events to join. The star pass part switches seasons on demand: CurrentSeason notices that
 * one has ended and carries the old state over into a fresh one.
 */
#include "player/PlayerRecords.h"

#include "base/Contains.h"
#include "player/Losses.h"
#include "player/title/TitleData.h"

#include <algorithm>
#include <utility>

namespace ORVO {

// Ties the type that a catalog item names in its custom data to the member that holds the end of
// that buff, so Grant can extend any of them with the same code.
const std::array<Buffs::Kind, 4> Buffs::Kinds = {{{"UnlimitedLives", &Buffs::UnlimitedLives},
                                                  {"UnlimitedBooster1", &Buffs::UnlimitedBooster1},
                                                  {"UnlimitedBooster2", &Buffs::UnlimitedBooster2},
                                                  {"UnlimitedBooster3", &Buffs::UnlimitedBooster3}}};

const Buffs::Kind* Buffs::Find(std::string_view type) {
    auto kind = std::ranges::find(Kinds, type, &Kind::Type);
    return kind == Kinds.end() ? nullptr : &*kind;
}

// Reads the slot from a single digit after the last underscore: "booster_2" gives slot 1 of
// BoosterAmount. "booster_12" has two digits, "power_4" is beyond the third slot and an id without
// an underscore has no known kind, so they all give null.
int* PlayerRecords::ItemAmount(std::string_view itemId) {
    std::size_t digit = itemId.rfind('_') + 1;
    int slot = digit + 1 == itemId.size() ? itemId[digit] - '1' : -1;
    if (slot < 0 || slot > 2)
        return nullptr;
    std::string_view kind = itemId.substr(0, digit);
    return kind == "booster_" ? &BoosterAmount[slot] : kind == "power_" ? &PowerAmount[slot] : nullptr;
}

namespace Rules {

namespace {

// Null for a code that isn't one of the three; callers then skip the amount.
DisplayInt* Counter(PlayerRecords& player, std::string_view code) {
    return code == Currency::Coins      ? &player.Coins
           : code == Currency::Diamonds ? &player.Diamonds
           : code == Currency::Lives    ? &player.Lives
                                        : nullptr;
}

// Counts only boosters and power-ups. Other ids pass without effect, so Grant may call this for
// whatever the catalog holds.
void AddItem(PlayerRecords& player, std::string_view itemId, int amount) {
    if (int* owned = player.ItemAmount(itemId))
        *owned += amount;
}

// Books one piece of the item and then, one level deeper, what its bundle contains. The claims of
// all levels gather in the same list.
void Grant(PlayerRecords& player, const ItemCatalog& catalog, const CatalogItem& item, std::int64_t now,
           bool toDisplay, Claims& claims, int depth = 0) {
    if (depth > 5)
        return; // by mistake it contains itself
    AddItem(player, item.ItemId, 1);
    if (item.CustomData) {
        const std::string& type = item.CustomData->type;
        if (const Buffs::Kind* buff = Buffs::Find(type)) {
            std::int64_t& end = player.Buffs.*buff->End;
            // A running buff gets longer, one that has run out starts at now. With 5000 ms left, a
            // value of 60000 ends it 65000 ms from now; without the maximum, an old end would
            // swallow part of the new time.
            end = std::max(end, now) + item.CustomData->value;
        } else if (type == "seasonbundle")
            player.StarPassState.LastChanceBought = !player.StarPassState.LastChanceSaleItems.empty();
        else if (type == "seasonpass" || type == "piggybank")
            claims.push_back(&item);
    }
    if (!item.Bundle)
        return;
    // An id may stand in the list more than once and is granted each time. One that the catalog
    // doesn't know still counts when it names a booster or power-up.
    for (const std::string& id : item.Bundle->BundledItems) {
        if (const CatalogItem* inside = catalog.Find(id))
            Grant(player, catalog, *inside, now, toDisplay, claims, depth + 1);
        else
            AddItem(player, id, 1);
    }
    for (const auto& [code, amount] : item.Bundle->BundledVirtualCurrencies)
        AddVirtualCurrency(player, code, amount, toDisplay);
}

void GrantReward(PlayerRecords& player, const TitleData& title, const Resource& reward, std::int64_t now,
                 bool toDisplay, Claims& claims) {
    switch (reward.ResourceType) {
    case ResourceType::Collectable:
        if (reward.ID == "Star")
            AddStars(player, title, reward.Amount, now);
        break;
    case ResourceType::Currency: AddVirtualCurrency(player, reward.ID, reward.Amount, toDisplay); break;
    case ResourceType::Item:
        // Granted piece by piece, as each may be a bundle or a buff: three pieces of a buff worth
        // 60000 ms add 180000 ms.
        if (const CatalogItem* item = title.ItemCatalog.Find(reward.ID))
            for (int i = 0; i < std::min(reward.Amount, 1000); ++i) // more is a slip of the pen
                Grant(player, title.ItemCatalog, *item, now, toDisplay, claims);
        else if (title.ItemCatalog.Catalog.empty()) // damaged; what is only counted is known without it
            AddItem(player, reward.ID, reward.Amount);
        break;
    // Each name is kept once, however often the reward comes.
    case ResourceType::Upgrade:
        if (!Contains(player.UnlockedUpgrades, reward.ID))
            player.UnlockedUpgrades.push_back(reward.ID);
        break;
    case ResourceType::Fix: player.WorldState.AddFixStep(reward.ID, reward.Amount); break;
    case ResourceType::Multiplier:
    case ResourceType::Animation: break; // something to see, nothing to own
    }
}

}

void AddVirtualCurrency(PlayerRecords& player, std::string_view code, int amount, bool toDisplay) {
    if (DisplayInt* counter = Counter(player, code))
        counter->Add(amount, toDisplay);
}

Claims AddCatalogItem(PlayerRecords& player, const ItemCatalog& catalog, const CatalogItem& item,
                      std::int64_t now, bool toDisplay) {
    Claims claims;
    Grant(player, catalog, item, now, toDisplay, claims);
    return claims;
}

Claims AddReward(PlayerRecords& player, const TitleData& title, const Resource& reward, std::int64_t now,
                 bool toDisplay) {
    return AddRewards(player, title, {reward}, now, toDisplay);
}

Claims AddRewards(PlayerRecords& player, const TitleData& title, const Resources& rewards, std::int64_t now,
                  bool toDisplay) {
    Claims claims;
    for (const Resource& reward : rewards)
        GrantReward(player, title, reward, now, toDisplay, claims);
    return claims;
}

// The counterpart of AddRewards for a price. It opens a bundle only one level deep and multiplies
// its contents: a cost of 2 bundles with 300 coins each takes 600 coins. Buffs and claims aren't
// taken back, and the other resource types cost nothing here.
void LowerCostItems(PlayerRecords& player, const TitleData& title, const Resources& costs) {
    auto takeCurrency = [&](std::string_view code, int amount) {
        if (DisplayInt* counter = Counter(player, code))
            counter->ReduceValues(amount);
    };
    for (const Resource& cost : costs)
        if (cost.ResourceType == ResourceType::Currency)
            takeCurrency(cost.ID, cost.Amount);
        else if (cost.ResourceType == ResourceType::Collectable && cost.ID == "Star")
            player.StarPassState.Progress -= cost.Amount;
        else if (const CatalogItem* item =
                     cost.ResourceType == ResourceType::Item ? title.ItemCatalog.Find(cost.ID) : nullptr) {
            AddItem(player, item->ItemId, -cost.Amount);
            if (!item->Bundle)
                continue;
            for (const std::string& id : item->Bundle->BundledItems)
                AddItem(player, id, -cost.Amount);
            for (const auto& [code, amount] : item->Bundle->BundledVirtualCurrencies)
                takeCurrency(code, amount * cost.Amount);
        }
}

void StartLevel(PlayerRecords& player, const std::array<bool, 3>& boosters, std::int64_t now) {
    ++player.CurrentLevelTries;
    // Raised first and set back to 0 below as soon as one booster is taken along, so it counts the
    // tries in a row without any.
    ++player.CurrentLevelTriesWithoutBooster;
    for (int slot = 0; slot < 3; ++slot)
        if (boosters[slot]) {
            player.CurrentLevelTriesWithoutBooster = 0;
            // One that was lent may have run out since it was chosen: then nobody owes it.
            if (player.Buffs.UnlimitedBooster(slot) < now && player.BoosterAmount[slot] > 0)
                --player.BoosterAmount[slot];
        }
}

bool LossCostsLife(const PlayerRecords& player, bool livesWereUnlimited, std::int64_t now) {
    // An end equal to now still counts as unlimited, the same limit that StartLevel uses for lent
    // boosters.
    return !livesWereUnlimited && player.Buffs.UnlimitedLives < now;
}

OrderedMap<int, EventRewardTier> FinishLevel(PlayerRecords& player, const TitleData& title,
                                             const LevelResult& level, bool livesWereUnlimited,
                                             std::int64_t now) {
    // Has to come before the level is raised, since the events are to see the tries of the level
    // that was just played.
    OrderedMap<int, EventRewardTier> reached =
        StepEvents(player.Match3Events, level, player.CurrentLevelTries, now);
    // The piggy bank gets the level that was won, not the next one: a bank that unlocks at level
    // 10 already saves the coins of level 10. JoinNextEvent comes after SetCurrentLevel because it
    // asks for the level to be played next.
    if (level.Won) {
        if (player.PiggyBank)
            player.PiggyBank->Save(level.Coins, player.CurrentLevel);
        player.Diamonds.AddReal(1);
        player.Coins.AddReal(level.Coins);
        player.SetCurrentLevel(player.CurrentLevel + 1);
        JoinNextEvent(player, title, now);
    } else if (LossCostsLife(player, livesWereUnlimited, now))
        player.Lives.Lose(1, now);
    return reached;
}

void JoinNextEvent(PlayerRecords& player, const TitleData& title, std::int64_t now) {
    const bool isOnLeaderBoard =
        player.LeaderBoard && player.LeaderBoard->GetState(now) != LeaderboardState::None;
    constexpr int none = -1; // who has played the last level can't win anything any more
    // The title data may end before the player does. Passing none instead of the real number tells
    // JoinEvents so.
    const int level = title.HasLevel(player.CurrentLevel) ? player.CurrentLevel : none;
    JoinEvents(player.Match3Events, title.Events, level, now, isOnLeaderBoard);
}

// The board's own state goes first. Only without one does the gate count, either because it can
// still be filled or passed, or because it has been passed and its board isn't there yet.
LeaderboardState GetLeaderboardState(const PlayerRecords& player, std::int64_t now) {
    const LeaderboardState state =
        player.LeaderBoard ? player.LeaderBoard->GetState(now) : LeaderboardState::None;
    const PlayerEvent* gate = player.Match3Events.Find(LiveOpsEventType::Leaderboard);
    // A full gate stays open after the end of its event, so a player who filled it in time can
    // still pass.
    const bool isOpen = gate && !gate->Completed && (now < gate->LiveOpsEvent.EndTime || gate->IsFullGate());
    if (state == LeaderboardState::None && (isOpen || AwaitsLeaderBoard(player)))
        return LeaderboardState::Gate;
    return state;
}

bool AwaitsLeaderBoard(const PlayerRecords& player) {
    const PlayerEvent* gate = player.Match3Events.Find(LiveOpsEventType::Leaderboard);
    // A board left over from an earlier event has another id and doesn't end the waiting.
    return gate && gate->Completed && !(player.LeaderBoard && player.LeaderBoard->EventId == gate->Id);
}

// Closes a full gate and returns the first reward of its first tier, without booking it. Completed
// is what AwaitsLeaderBoard looks at from then on.
Resources PassLeaderboardGate(PlayerRecords& player) {
    PlayerEvent* gate = player.Match3Events.Find(LiveOpsEventType::Leaderboard);
    if (!gate || !gate->IsFullGate())
        return {};
    gate->Completed = true;
    gate->ShowDialog = false;
    const Resources& rewards = gate->LiveOpsEvent.Tiers.front().Rewards;
    return rewards.empty() ? Resources() : Resources{rewards.front()};
}

int MaximumLives(const StarPassState& state, const TitleData& title, int rechargeMaximum) {
    return state.AllowsMoreLives() ? rechargeMaximum : ParseInt(title.Globals.LifeMax);
}

// The first season in the list that the player may enter now, or null. It needs the unlock level,
// a level left to play and the unlock chapter.
const Season* NextSeason(const PlayerRecords& player, const TitleData& title, std::int64_t now) {
    if (player.CurrentLevel < title.StarPass.UnlockLevel || !title.HasLevel(player.CurrentLevel) ||
        title.StoryBook.ChapterIndex(player.Story.CurrentChapter) < title.StarPass.UnlockChapter)
        return nullptr;
    for (const Season& season : title.StarPass.Seasons) {
        const bool wasIn = std::any_of(player.StarPassState.Past.begin(), player.StarPassState.Past.end(),
                                       [&](const PastSeason& past) { return past.Id == season.Id; });
        // A newcomer needs at least LastJoinDuration before the end; with a duration of 2 days,
        // somebody who comes 1 day before it stays out. Who has been in the season before may
        // return until its last moment.
        if (!season.Tiers.empty() && season.StartTime <= now && now <= season.EndTime &&
            (wasIn || season.EndTime - now >= season.LastJoinDuration))
            return &season;
    }
    return nullptr;
}

// More than a lookup: it may start a season, close the old one or end an offer, so the state can
// differ after the call. The result is null when no season runs for the player.
const Season* CurrentSeason(PlayerRecords& player, const TitleData& title, std::int64_t now) {
    if (!title.Globals.FeatureToggles.Get("StarPass"))
        return nullptr;
    const Season* mine = title.StarPass.Find(player.StarPassState.CurrentSeasonId);
    if (mine && mine->EndTime >= now)
        return mine;
    const Season* next = NextSeason(player, title, now);
    StarPassState& state = player.StarPassState;
    // Also taken without a next season, so that one which has ended, or is gone from the title
    // data, is closed once. After that IsInSeason should no longer hold, and later calls only
    // watch the offer.
    if (next || state.IsInSeason())
        ResetToNewStarPassSeason(player, title, next, mine, now);
    else if (state.LastChanceEndTime != 0 && state.LastChanceEndTime < now && !state.LastChanceBought)
        state.EndLastChance();
    return next;
}

void ResetToNewStarPassSeason(PlayerRecords& player, const TitleData& title, const Season* next,
                              const Season* ended, std::int64_t now) {
    // A copy, not a reference: the next assignment wipes the state, and everything carried over is
    // read from here.
    StarPassState old = player.StarPassState;
    StarPassState& state = player.StarPassState;

    // Every season begins with the pass, which stays until the next one, and with nothing collected.
    state = {};
    state.CurrentSeasonId = next ? next->Id : StarPassState::NoSeason;
    state.StarPass = true;
    state.ShowCutScene = state.ShowSeasonStartDialog = state.ShowDialog = state.ShowFirstAttemptDialog =
        next != nullptr;
    state.FirstLevel = player.CurrentLevel;
    state.CurrentLevelTriesFirstLevel = player.CurrentLevelTries;
    state.Past = old.Past;
    // Coming back to a past season takes its entry out of the list and restores it. Progress is
    // cut to the present maximum, as the season's tiers may have changed since.
    std::erase_if(state.Past, [&](const PastSeason& past) {
        if (!next || past.Id != next->Id)
            return false;
        state.Progress = std::min(past.Progress, next->GetMaximumStarsPoints());
        state.RewardClaimedStates = past.RewardClaimedStates;
        state.ShowSeasonStartDialog = false;
        return true;
    });

    // Rewards that were reached but not fetched wait for the next visit, with those that wait already.
    std::vector<LastChanceSaleItem> onSale;
    state.LastSeasonUnclaimedRewards = old.LastSeasonUnclaimedRewards;
    if (ended) {
        for (int i = 0; i < int(ended->Tiers.size()); ++i) {
            const SeasonTier& tier = ended->Tiers[i];
            bool reached = old.Progress >= tier.Amount;
            auto& [freeClaimed, passClaimed] = old.GetRewardClaimedState(tier.Amount);
            Resources& unclaimed = state.LastSeasonUnclaimedRewards;
            // The exchange tests and marks in one step. The marks land in `old`, which is filed
            // under Past below, so a tier isn't paid again if the player returns to the season.
            if (reached && !std::exchange(freeClaimed, true))
                unclaimed.insert(unclaimed.end(), tier.FreeRewards.begin(), tier.FreeRewards.end());
            if (reached && old.OpensPass(*ended, i) && !std::exchange(passClaimed, true))
                unclaimed.insert(unclaimed.end(), tier.StarPassRewards.begin(), tier.StarPassRewards.end());

            LastChanceSaleItem item;
            for (const Resource& reward : tier.StarPassRewards)
                if (reward.ResourceType == ResourceType::Animation)
                    item.Resources.push_back(reward);
            // What a scene brings into the house is unlocked by its name. Nobody buys that twice.
            item.Unlocked =
                (reached && old.StarPass) ||
                std::all_of(item.Resources.begin(), item.Resources.end(),
                            [&](const Resource& one) { return Contains(player.UnlockedUpgrades, one.ID); });
            // Tiers without a scene are left out. This also matters for the test above, which is
            // true for an empty list.
            if (!item.Resources.empty())
                onSale.push_back(item);
        }
        state.Past.push_back({ended->Id, old.Progress, old.RewardClaimedStates});
        // The oldest season goes first, and with it the way back into it.
        constexpr std::size_t most = 3;
        if (state.Past.size() > most)
            state.Past.erase(state.Past.begin());
    }

    // What the player has missed is offered once more. An offer that still runs is kept, and in any case one
    // that was paid for.
    auto missed = std::find_if(onSale.begin(), onSale.end(),
                               [](const LastChanceSaleItem& item) { return !item.Unlocked; });
    state.LastChanceSaleItems = old.LastChanceSaleItems;
    const bool hasRun = ended && ended->StartTime <= now; // or else the clock was ahead
    // A new offer needs something missed and replaces a running one, but not one that was paid
    // for.
    if (missed != onSale.end() && hasRun && !old.LastChanceBought) {
        state.LastChanceEndTime = now + ended->LastChanceDuration;
        state.LastChanceSeasonId = ended->Id;
        // The number counts entries on sale, not tiers, and begins at 2: if the first two are
        // unlocked and the third is missed, the index is 2 and the id ends in 4.
        state.LastChanceProductId = "orvo.season_bundle_" + ToText(int(missed - onSale.begin()) + 2);
        state.LastChanceSaleItems = std::move(onSale);
        state.ShowLastChanceDialog = true;
    } else if (old.LastChanceEndTime >= now || old.LastChanceBought) {
        state.LastChanceEndTime = old.LastChanceEndTime;
        state.LastChanceSeasonId = old.LastChanceSeasonId;
        state.LastChanceProductId = old.LastChanceProductId;
        state.ShowLastChanceDialog = old.ShowLastChanceDialog;
        state.LastChanceBought = old.LastChanceBought;
    }

    // Takes back the larger maximum that UnlockStarPass may have set.
    player.Lives.SetMaxValue(ParseInt(title.Globals.LifeMax));
}

// Tries made on a level before the season began don't count. With 4 tries at its start and 6 now,
// the result is 2; on a later level nothing is subtracted.
int TriesInSeason(const PlayerRecords& player) {
    const StarPassState& state = player.StarPassState;
    return player.CurrentLevelTries -
           (state.FirstLevel == player.CurrentLevel ? state.CurrentLevelTriesFirstLevel : 0);
}

void AddStars(PlayerRecords& player, const TitleData& title, int amount, std::int64_t now) {
    // CurrentSeason may switch seasons, so it has to run before Progress is read: the stars then
    // go to the new season. Without a season they are dropped, and beyond the last tier they don't
    // add up.
    if (const Season* season = CurrentSeason(player, title, now))
        player.StarPassState.Progress =
            std::min(player.StarPassState.Progress + amount, season->GetMaximumStarsPoints());
}

bool UnlockStarPass(PlayerRecords& player, int rechargeMaximum) {
    // False means that nothing has changed, so a second purchase in the same season doesn't refill
    // the lives again.
    if (player.StarPassState.StarPass || !player.StarPassState.IsInSeason())
        return false;
    player.StarPassState.StarPass = true;
    player.Lives.Refill(rechargeMaximum);
    return true;
}

}

}
