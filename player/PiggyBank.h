#pragma once

#include "player/Resource.h"

#include <algorithm>
#include <cstdint>
#include <string>
#include <utility>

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

    bool HasUnlocked(int currentLevel) const { return currentLevel >= PiggyBankUnlockLevel; }
    bool IsActive(std::int64_t now) const { return !Purchased && EndTime >= now; }
    // 0: empty, 1: too little to be sold, 2: it can be bought, 3: full.
    int GetStage(int amount) const {
        return amount == 0 ? 0 : amount == Milestone2 ? 3 : amount < Milestone1 ? 1 : 2;
    }

    // --- What the player hasn't seen yet ---
    bool HasIntroReward(int currentLevel) const {
        return HasUnlocked(currentLevel) && !ShownRewardDialog && !Reward.empty();
    }
    Resources TakeIntroReward() {
        ShownRewardDialog = true;
        return std::exchange(Reward, {});
    }
    // "Milestone1" or "Milestone2" when that has just been reached, else "Open".
    const char* GetDialogToShow() const {
        return Progress == Milestone2 && !ShownMilestone2Dialog ? "Milestone2"
               : Progress >= Milestone1 && Progress < Milestone2 && !ShownMilestone1Dialog &&
                       !ShownMilestone2Dialog
                   ? "Milestone1"
                   : "Open";
    }
    bool ShouldShowDialog(int currentLevel) const {
        return HasUnlocked(currentLevel) && (!ShownDialog || GetDialogToShow() != std::string("Open"));
    }
    void HasShownDialog() {
        const std::string shown = GetDialogToShow();
        if (!std::exchange(ShownDialog, true) || shown == "Open")
            return;
        ShownMilestone1Dialog = true;
        ShownMilestone2Dialog |= shown == "Milestone2";
    }

    // After a won level.
    void Save(int coins, int currentLevel) {
        if (HasUnlocked(currentLevel) && Progress < Milestone2)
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
