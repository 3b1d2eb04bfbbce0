#pragma once

#include "player/Resource.h"

#include <algorithm>
#include <cstdint>

namespace ORVO {

// Saves a multiple of the coins that levels pay, for the player to buy.
struct PiggyBankProgress {
    int PiggyBankUnlockLevel = 0;
    int Multiplier = 1;
    int Milestone1 = 1; // it can be bought from here on
    int Milestone2 = 2; // full
    Resources Reward;
    int Progress = 0;
    bool ShownRewardDialog = false;
    bool ShownDialog = false;
    bool ShownMilestone1Dialog = false;
    bool ShownMilestone2Dialog = false;
    bool Purchased = false;
    std::string ItemId;
    int PiggyBanksSinceLastPurchase = 0;
    std::int64_t EndTime = 0;
    std::int64_t CoolDownEndTime = 0;

    // After a won level.
    void Save(int coins, int currentLevel) {
        if (currentLevel >= PiggyBankUnlockLevel && Progress < Milestone2)
            Progress = int(std::min<std::int64_t>(Progress + std::int64_t(coins) * Multiplier, Milestone2));
    }
    // Empties a bought bank and returns its coins; 0 when there is too little in it to be sold.
    int PayOut() {
        if (Progress < Milestone1)
            return 0;
        ShownMilestone1Dialog = ShownMilestone2Dialog = false;
        Purchased = true;
        return std::exchange(Progress, 0);
    }

    template<class Archive> void Fields(Archive& a) {
        a("PiggyBankUnlockLevel", PiggyBankUnlockLevel)("Multiplier", Multiplier)("Milestone1", Milestone1);
        a("Milestone2", Milestone2)("Reward", Reward)("Progress", Progress);
        a("ShownRewardDialog", ShownRewardDialog)("ShownDialog", ShownDialog);
        a("ShownMilestone1Dialog", ShownMilestone1Dialog)("ShownMilestone2Dialog", ShownMilestone2Dialog);
        a("Purchased", Purchased)("ItemId", ItemId);
        a("PiggyBanksSinceLastPurchase", PiggyBanksSinceLastPurchase)("EndTime", EndTime);
        a("CoolDownEndTime", CoolDownEndTime);
    }
};

}
