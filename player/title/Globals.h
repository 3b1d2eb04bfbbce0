#pragma once

#include "base/Json.h"
#include "player/Resource.h"

namespace ORVO {

// After some failed tries without a start booster the game suggests one.
struct BoosterTip {
    int UnlockLevel = 0;
    int AttemptsNeeded = 0;     // each time the tries reach a multiple of it; 0: never
    int HardAttemptsNeeded = 0; // the same for hard levels
    OrderedMap<std::string, int> Probabilities;

    bool IsDue(int level, int triesWithoutBooster, bool isHard) const {
        int needed = isHard && HardAttemptsNeeded ? HardAttemptsNeeded : AttemptsNeeded;
        return level >= UnlockLevel && triesWithoutBooster > 0 && needed != 0 &&
               triesWithoutBooster % needed == 0;
    }

    template<class Archive> void Fields(Archive& a) {
        a("UnlockLevel", UnlockLevel)("AttemptsNeeded", AttemptsNeeded);
        a("HardAttemptsNeeded", HardAttemptsNeeded)("Probabilities", Probabilities);
    }
};

// How many levels apart the game reminds the player that boosters go off by a double tap.
struct DoubleTapBoosterReminder {
    int AmountOfLevelsAfterDoubleTap = 0;
    int AmountOfLevelsAfterReminder = 0;

    template<class Archive> void Fields(Archive& a) {
        a("AmountOfLevelsAfterDoubleTap", AmountOfLevelsAfterDoubleTap);
        a("AmountOfLevelsAfterReminder", AmountOfLevelsAfterReminder);
    }
};

struct ReviewDialogSettings {
    std::vector<int> LevelsToShow;

    template<class Archive> void Fields(Archive& a) { a("LevelsToShow", LevelsToShow); }
};

// The settings that designers change while the game is out.
struct Globals {
    std::string LifeMax = "5";           // whole numbers, but as texts
    std::string LifeRechargeTime = "20"; // minutes
    std::string MinGameVersion;
    OrderedMap<std::string, bool> FeatureToggles;
    Json LevelRewards; // a list of rewards for each difficulty, or a text that holds it
    std::optional<ORVO::BoosterTip> BoosterTip;
    std::optional<ORVO::DoubleTapBoosterReminder> DoubleTapBoosterReminder;
    std::optional<ReviewDialogSettings> ReviewDialog;
    Resources SocialRewards;
    std::string FriendRequestLink;

    // What a won level of that difficulty pays before anything is added to it.
    int LevelCoins(int difficulty) const;

    template<class Archive> void Fields(Archive& a) {
        a("LifeMax", LifeMax)("LifeRechargeTime", LifeRechargeTime)("MinGameVersion", MinGameVersion);
        a("FeatureToggles", FeatureToggles)("LevelRewards", LevelRewards)("BoosterTip", BoosterTip);
        a("DoubleTapBoosterReminder", DoubleTapBoosterReminder)("ReviewDialog", ReviewDialog);
        a("FacebookRewards", SocialRewards)("FriendRequestLink", FriendRequestLink);
    }
};

}
