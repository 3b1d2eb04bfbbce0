#include "player/calls/PlayerCalls.h"
#include "session/BackendQueue.h"
#include "session/Deeds.h"
#include "session/GameRoot.h"
#include "session/Player.h"

#include <algorithm>

namespace ORVO::Deeds {

using BackendQueue::Report;

namespace {

StarPassState& State() { return Player::Instance.StarPassState; }

bool BringsScene(const Resources& rewards) {
    return std::any_of(rewards.begin(), rewards.end(),
                       [](const Resource& reward) { return reward.ResourceType == ResourceType::Animation; });
}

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
    // What a scene brings would be lost with a game that ends before: it can be collected again then.
    const bool bringsScene = BringsScene(rewards);
    if (gathered.Season != season.Id || bringsScene)
        ReportStarPassRewards();
    gathered.Season = season.Id;
    gathered.Claimed.push_back({amount, isFree});
    if (!bringsScene)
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
    if (!BringsScene(rewards))
        BackendQueue::Gather(Calls::ClaimPreviousSeasonRewards{int(rewards.size())});
    Player::Instance.AddRewardItems(rewards, false);
    return rewards;
}

void ReportPreviousSeason(const Resources& claimed) {
    BackendQueue::Ask(Calls::ClaimPreviousSeasonRewards{int(claimed.size())}, *GameRoot::Instance,
                      [](const auto&) { Player::Instance.FetchedSeasonRewards = 0; });
}

void EndLastChance() {
    State().EndLastChance();
    Report(Calls::PurchasedStarPassLastChance());
}

}
