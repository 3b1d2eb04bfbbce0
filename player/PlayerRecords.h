#pragma once

#include "player/GuestBook.h"
#include "player/Lives.h"
#include "player/PiggyBank.h"
#include "player/Progress.h"
#include "player/Story.h"
#include "player/WorldState.h"
#include "player/events/LeaderBoard.h"
#include "player/events/LiveOpsEvents.h"
#include "player/events/StarPass.h"

#include <array>

namespace ORVO {

struct CatalogItem;
struct ItemCatalog;
struct TitleData;

// When each of the player's timed buffs ends.
struct Buffs {
    std::int64_t UnlimitedLives = 0;
    std::int64_t UnlimitedBooster1 = 0;
    std::int64_t UnlimitedBooster2 = 0;
    std::int64_t UnlimitedBooster3 = 0;

    // All of them, by the type of the items that bring them.
    struct Kind {
        std::string_view Type;
        std::int64_t Buffs::*End;
    };
    static const std::array<Kind, 4> Kinds;
    static const Kind* Find(std::string_view type);

    std::int64_t UnlimitedBooster(int slot) const {
        return slot == 0 ? UnlimitedBooster1 : slot == 1 ? UnlimitedBooster2 : UnlimitedBooster3;
    }

    template<class Archive> void Fields(Archive& a) {
        for (const Kind& kind : Kinds)
            a(kind.Type.data(), this->*kind.End);
    }
};

struct DailyBonus {
    std::vector<Resources> Rewards; // one list for each day in a row
    bool Claimed = false;
    int Days = 0; // of the whole row; 0: all that the calendar has

    template<class Archive> void Fields(Archive& a) {
        a("Rewards", Rewards)("Claimed", Claimed)("Days", Days);
    }
};

// Everything about a player that outlives the visit.
//
// The backend keeps it. The game has a copy, changes it at once and only reports what the player did;
// the next login replaces the copy. So whatever changes here follows the rules below on both sides, or
// the player loses it at the next start.
struct PlayerRecords : Progress {
    DisplayInt Coins;
    DisplayInt Diamonds;
    ORVO::Lives Lives;
    std::array<int, 3> BoosterAmount{}; // "booster_1" to "booster_3", chosen before a level
    std::array<int, 3> PowerAmount{};   // "power_1" to "power_3", used in it

    ORVO::Buffs Buffs;
    StoryProgress Story;
    ORVO::WorldState WorldState;
    std::vector<std::string> UnlockedUpgrades;
    ORVO::StarPassState StarPassState;
    PlayerEvents Match3Events;
    std::optional<PiggyBankProgress> PiggyBank;
    std::optional<ORVO::LeaderBoard> LeaderBoard;
    ORVO::DailyBonus DailyBonus;
    GuestBookData GuestBook;

    // How many of a booster or power-up are owned; none for what isn't counted.
    int* ItemAmount(std::string_view itemId);
};

// The rules on a player's records. `now` is the server's clock in milliseconds. With `toDisplay` the
// counters show a gain at once; without, icons that fly there bring it.
namespace Rules {

// --- Goods ---

void AddVirtualCurrency(PlayerRecords& player, std::string_view code, int amount, bool toDisplay);

// Items among the goods whose effect is reported by a call of its own: the star pass and piggy banks,
// by `CustomData.type`. Whoever grants goods sees to them.
using Claims = std::vector<const CatalogItem*>;

// Grants an item, its buff and all that its bundle holds, as it is in that catalogue.
Claims AddCatalogItem(PlayerRecords& player, const ItemCatalog& catalog, const CatalogItem& item,
                      std::int64_t now, bool toDisplay = true);
Claims AddReward(PlayerRecords& player, const TitleData& title, const Resource& reward, std::int64_t now,
                 bool toDisplay = true);
Claims AddRewards(PlayerRecords& player, const TitleData& title, const Resources& rewards, std::int64_t now,
                  bool toDisplay = true);
// Takes a price. Whoever asks for it has looked at the balance before. A bundle goes with all that it names;
// effects that have begun go on.
void LowerCostItems(PlayerRecords& player, const TitleData& title, const Resources& costs);

// --- Levels ---

// At the first move: counts the try and takes the chosen boosters, unless they are unlimited just now.
void StartLevel(PlayerRecords& player, const std::array<bool, 3>& boosters, std::int64_t now);

// At the end: events, piggy bank, diamond, coins and the next level after a win; after a loss a life, if
// it costs one (see `LossCostsLife`). Returns the event tiers it reached.
OrderedMap<int, EventRewardTier> FinishLevel(PlayerRecords& player, const TitleData& title,
                                             const LevelResult& level, bool livesWereUnlimited,
                                             std::int64_t now);

// Into the next event that runs, if there is one for the player.
void JoinNextEvent(PlayerRecords& player, const TitleData& title, std::int64_t now);

// --- The leaderboard ---

LeaderboardState GetLeaderboardState(const PlayerRecords& player, std::int64_t now);
// Through the gate, once it is full. Returns what that brings; the backend finds the player a board.
Resources PassLeaderboardGate(PlayerRecords& player);
// A gate has been passed, and there is no board yet.
bool AwaitsLeaderBoard(const PlayerRecords& player);

// --- Star pass ---

// How many lives fit: the star pass raises it from the usual number to the most that come back.
int MaximumLives(const StarPassState& state, const TitleData& title, int rechargeMaximum);

// The season that the player is in. One that has ended is closed first, and the next one joined.
const Season* CurrentSeason(PlayerRecords& player, const TitleData& title, std::int64_t now);
// The season that the player would join now.
const Season* NextSeason(const PlayerRecords& player, const TitleData& title, std::int64_t now);
void ResetToNewStarPassSeason(PlayerRecords& player, const TitleData& title, const Season* next,
                              const Season* ended, std::int64_t now);

// Tries of the level, counted from the start of the season.
int TriesInSeason(const PlayerRecords& player);
void AddStars(PlayerRecords& player, const TitleData& title, int amount, std::int64_t now);
// False when the player has the pass already, or there is no season: then it keeps for later.
bool UnlockStarPass(PlayerRecords& player, int rechargeMaximum);

}

}
