#include "player/calls/PlayerCalls.h"
#include "session/BackendQueue.h"
#include "session/Deeds.h"
#include "session/GameRoot.h"
#include "session/Player.h"

namespace ORVO::Deeds {

using BackendQueue::Report;

namespace {

StarPassState& State() { return Player::Instance.StarPassState; }

}

void ShowStarPassScreen(const char* screen) {
    if (bool* pending = State().Pending(screen); pending && std::exchange(*pending, false))
        Report(Calls::ShownStarPassScreen{screen});
}

Resources ClaimStarPassReward(const Season& season, int tier, bool isFree) {
    const int amount = season.Tiers[std::size_t(tier)].Amount;
    Resources rewards = State().Claim(season, amount, isFree);
    if (rewards.empty())
        return rewards;
    Calls::ClaimStarPassRewards& gathered = Player::Instance.GatheredStarPassRewards;
    if (gathered.Season != season.Id)
        ReportStarPassRewards();
    gathered.Season = season.Id;
    gathered.Claimed.push_back({amount, isFree});
    BackendQueue::Gather(gathered);
    Player::Instance.AddRewardItems(rewards, false);
    return rewards;
}

void ReportStarPassRewards() {
    if (!Player::Instance.GatheredStarPassRewards.Claimed.empty())
        Report(std::exchange(Player::Instance.GatheredStarPassRewards, {}));
}

Resources ClaimPreviousSeasonRewards() {
    Resources rewards = std::exchange(State().LastSeasonUnclaimedRewards, {});
    Player::Instance.FetchedSeasonRewards += rewards.size();
    BackendQueue::Ask(Calls::ClaimPreviousSeasonRewards{int(rewards.size())}, *GameRoot::Instance,
                      [](const auto&) { Player::Instance.FetchedSeasonRewards = 0; });
    Player::Instance.AddRewardItems(rewards, false);
    return rewards;
}

void EndLastChance() {
    State().EndLastChance();
    Report(Calls::PurchasedStarPassLastChance());
}

}
