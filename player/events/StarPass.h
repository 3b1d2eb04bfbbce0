#pragma once

#include "base/Json.h"
#include "player/Resource.h"

#include <array>

namespace ORVO {

struct SeasonTier {
    bool IsMainReward = false;
    int Amount = 0; // star points at which it is reached; no two tiers of a season share it
    Resources FreeRewards;
    Resources StarPassRewards;

    template<class Archive> void Fields(Archive& a) {
        a("IsMainReward", IsMainReward)("Amount", Amount)("FreeRewards", FreeRewards);
        a("StarPassRewards", StarPassRewards);
    }
};

struct Season {
    int Id = 0;
    std::int64_t StartTime = 0;
    std::int64_t EndTime = 0;
    std::int64_t LastJoinDuration = 0; // it can't be joined when less of it is left
    std::string SkinId;
    int FreeTrialTiers = 0; // above 0: the pass rewards of the tiers 0 to this one are for everybody
    int DoublePointsEventUnlockTier = 0;
    std::int64_t DoublePointsEventDuration = 0;
    OrderedMap<std::string, int> ColorBoosterBenefits;
    std::vector<SeasonTier> Tiers;
    std::int64_t LastChanceDuration = 0;

    int GetMaximumStarsPoints() const { return Tiers.empty() ? 0 : Tiers.back().Amount; }
    bool HasUpgradeUnlock(std::string_view id) const; // among its rewards
    bool HasStarPass() const;                         // some rewards need it
    // The first tier that is still to be reached; the last one when there is none. Without a point that is
    // also one which needs none.
    int GetNextRewardIndex(int progress) const;

    template<class Archive> void Fields(Archive& a) {
        a("Id", Id)("StartTime", StartTime)("EndTime", EndTime)("LastJoinDuration", LastJoinDuration);
        a("SkinId", SkinId)("FreeTrialTiers", FreeTrialTiers);
        a("DoublePointsEventUnlockTier", DoublePointsEventUnlockTier);
        a("DoublePointsEventDuration", DoublePointsEventDuration);
        a("ColorBoosterBenefits", ColorBoosterBenefits)("Tiers", Tiers);
        a("LastChanceDuration", LastChanceDuration);
    }
};

// The star pass: seasons one after the other, in each of which won levels earn star points.
struct StarPass {
    int UnlockLevel = 0;
    int UnlockChapter = 0;
    std::vector<OrderedMap<std::string, int>> WinPoints; // by difficulty: number of the try, or "More"
    std::vector<Season> Seasons;

    const Season* Find(int id) const; // a season without tiers counts as not there
    // What a win at that try is worth.
    int Points(int difficulty, int tries) const;

    template<class Archive> void Fields(Archive& a) {
        a("UnlockLevel", UnlockLevel)("UnlockChapter", UnlockChapter)("WinPoints", WinPoints);
        a("Seasons", Seasons);
    }
};

// Pass rewards of the last season that are on sale once more.
struct LastChanceSaleItem {
    ORVO::Resources Resources;
    bool Unlocked = false;

    template<class Archive> void Fields(Archive& a) { a("Resources", Resources)("Unlocked", Unlocked); }
};

struct PastSeason {
    int Id = 0;
    int Progress = 0;
    OrderedMap<std::string, std::array<bool, 2>> RewardClaimedStates;

    template<class Archive> void Fields(Archive& a) {
        a("Id", Id)("Progress", Progress)("RewardClaimedStates", RewardClaimedStates);
    }
};

struct StarPassState {
    static constexpr int NoSeason = -1;

    int CurrentSeasonId = NoSeason;
    int Progress = 0;
    bool ShowCutScene = false;
    bool ShowSeasonStartDialog = false;
    bool ShowDialog = false;
    bool ShowFreeTrialDialog = false;
    bool ShowDoublePointsEventDialog = false;
    bool ShowSeasonAlmostEndedDialog = false;
    bool ShowFirstAttemptDialog = false;
    bool StarPass = false;
    bool FreeTrial = false;
    OrderedMap<std::string, std::array<bool, 2>> RewardClaimedStates; // by the tier's points: free, pass
    Resources LastSeasonUnclaimedRewards;
    std::int64_t DoublePointsEventEndTime = 0;
    int CurrentLevelTriesFirstLevel = 0; // tries of the first level that were made before the season
    int FirstLevel = 0;
    std::vector<LastChanceSaleItem> LastChanceSaleItems;
    std::int64_t LastChanceEndTime = 0;
    int LastChanceSeasonId = NoSeason;
    std::string LastChanceProductId;
    bool ShowLastChanceDialog = false;
    bool LastChanceBought = false; // its scenes are still to be seen
    std::vector<PastSeason> Past;  // the last ones: should the clock be put right, they go on where they were

    bool IsInSeason() const { return CurrentSeasonId != NoSeason; }
    bool AllowsMoreLives() const { return StarPass || FreeTrial; }
    std::array<bool, 2>& GetRewardClaimedState(int amount) { return RewardClaimedStates[ToText(amount)]; }
    bool OpensPass(const Season& season, int tier) const; // for the rewards that need it

    // Collects what a tier brings, if it is reached, open and still there. Of a season that has ended in the
    // meantime it is with the unclaimed rewards.
    Resources Claim(const Season& season, int amount, bool isFree);
    // Whether a screen, by its name in the report, is still to be shown.
    bool* Pending(std::string_view screen);
    bool HasLastChance(std::int64_t now) const { return LastChanceEndTime >= now && !LastChanceBought; }
    // What was on sale stays known: a payment may be on its way.
    void EndLastChance();

    template<class Archive> void Fields(Archive& a) {
        a("CurrentSeasonId", CurrentSeasonId)("Progress", Progress)("ShowCutScene", ShowCutScene);
        a("ShowSeasonStartDialog", ShowSeasonStartDialog)("ShowDialog", ShowDialog);
        a("ShowFreeTrialDialog", ShowFreeTrialDialog);
        a("ShowDoublePointsEventDialog", ShowDoublePointsEventDialog);
        a("ShowSeasonAlmostEndedDialog", ShowSeasonAlmostEndedDialog);
        a("ShowFirstAttemptDialog", ShowFirstAttemptDialog)("StarPass", StarPass)("FreeTrial", FreeTrial);
        a("RewardClaimedStates", RewardClaimedStates);
        a("LastSeasonUnclaimedRewards", LastSeasonUnclaimedRewards);
        a("DoublePointsEventEndTime", DoublePointsEventEndTime);
        a("CurrentLevelTriesFirstLevel", CurrentLevelTriesFirstLevel)("FirstLevel", FirstLevel);
        a("LastChanceSaleItems", LastChanceSaleItems)("LastChanceEndTime", LastChanceEndTime);
        a("LastChanceSeasonId", LastChanceSeasonId)("LastChanceProductId", LastChanceProductId);
        a("ShowLastChanceDialog", ShowLastChanceDialog)("LastChanceBought", LastChanceBought);
        a("Past", Past);
    }
};

}
