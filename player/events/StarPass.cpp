/*
 * Looks up seasons, rates wins in star points and hands out tier rewards. A claim finds its tier
 * by the exact points. In the current season it then depends on progress, the pass and a claimed
 * flag; for another season it draws only on the unclaimed rewards kept in the state.
 */
#include "player/events/StarPass.h"

#include <algorithm>
#include <utility>

namespace ORVO {

bool Season::HasUpgradeUnlock(std::string_view id) const {
    for (const SeasonTier& tier : Tiers)
        for (const Resources* rewards : {&tier.FreeRewards, &tier.StarPassRewards})
            for (const Resource& reward : *rewards)
                if (reward.ResourceType == ResourceType::Upgrade && reward.ID == id)
                    return true;
    return false;
}

bool Season::HasStarPass() const {
    return std::any_of(Tiers.begin(), Tiers.end(),
                       [](const SeasonTier& tier) { return !tier.StarPassRewards.empty(); });
}

// Needs at least one tier, since it steps back from the end. With tiers at 0, 10 and 20, progress
// 0 gives index 0, progress 10 gives 2, and progress 20 stays at 2.
int Season::GetNextRewardIndex(int progress) const {
    auto next = std::find_if(Tiers.begin(), Tiers.end(), [&](const SeasonTier& tier) {
        return tier.Amount > progress || (tier.Amount == 0 && progress == 0);
    });
    return int(std::min(next, Tiers.end() - 1) - Tiers.begin());
}

const Season* StarPass::Find(int id) const {
    for (const Season& season : Seasons)
        if (season.Id == id && !season.Tiers.empty())
            return &season;
    return nullptr;
}

int StarPass::Points(int difficulty, int tries) const {
    if (difficulty < 0 || difficulty >= int(WinPoints.size()))
        return 0;
    const OrderedMap<std::string, int>& points = WinPoints[difficulty];
    // "More" counts as an entry too: with "1", "2" and "More" the count is 3, so tries 1 and 2
    // have their own points and the third takes "More".
    return points.Get(tries < points.Count() ? ToText(tries) : "More");
}

bool StarPassState::OpensPass(const Season& season, int tier) const {
    return StarPass || (season.FreeTrialTiers > 0 && tier <= season.FreeTrialTiers);
}

Resources StarPassState::Claim(const Season& season, int amount, bool isFree) {
    auto tier = std::find_if(season.Tiers.begin(), season.Tiers.end(),
                             [&](const SeasonTier& one) { return one.Amount == amount; });
    if (tier == season.Tiers.end())
        return {};
    const Resources& rewards = isFree ? tier->FreeRewards : tier->StarPassRewards;
    if (season.Id != CurrentSeasonId) {
        Resources late;
        // Each reward found is erased from the waiting ones, so a second claim can't bring it
        // again.
        for (const Resource& reward : rewards) {
            auto waiting =
                std::find(LastSeasonUnclaimedRewards.begin(), LastSeasonUnclaimedRewards.end(), reward);
            if (waiting == LastSeasonUnclaimedRewards.end())
                continue;
            late.push_back(reward);
            LastSeasonUnclaimedRewards.erase(waiting);
        }
        return late;
    }
    // The exchange must stay last: it marks the reward as claimed, which may happen only when the
    // other checks have passed.
    if (Progress < amount || rewards.empty() ||
        !(isFree || OpensPass(season, int(tier - season.Tiers.begin()))) ||
        std::exchange(GetRewardClaimedState(amount)[isFree ? 0 : 1], true))
        return {};
    return rewards;
}

// Points to the flag itself, so that a caller can also clear it; null for another name.
bool* StarPassState::Pending(std::string_view screen) {
    return screen == "OpenDialog"     ? &ShowDialog
           : screen == "SeasonStart"  ? &ShowSeasonStartDialog
           : screen == "LastChance"   ? &ShowLastChanceDialog
           : screen == "FirstAttempt" ? &ShowFirstAttemptDialog
                                      : nullptr;
}

void StarPassState::EndLastChance() {
    LastChanceEndTime = 0;
    LastChanceSeasonId = NoSeason;
    LastChanceProductId.clear();
    ShowLastChanceDialog = LastChanceBought = false;
}

}
