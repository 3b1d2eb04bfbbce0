/*
 * Reads the coins for a won level from the settings; without a setting, an entry for the
 * difficulty or coins in it, the usual 50 are paid.
 */
#include "player/title/Globals.h"

namespace ORVO {

int Globals::LevelCoins(int difficulty) const {
    constexpr int usual = 50;
    if (LevelRewards.IsNull())
        return usual;
    auto rewards = FromJson<std::vector<Resources>>(
        LevelRewards.IsText() ? Json::ParseOrThrow(LevelRewards.AsText()) : LevelRewards);
    if (difficulty >= 0 && difficulty < int(rewards.size()))
        for (const Resource& reward : rewards[difficulty])
            if (reward.ResourceType == ResourceType::Currency && reward.ID == Currency::Coins)
                return reward.Amount;
    return usual;
}

}
