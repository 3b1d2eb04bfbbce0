#pragma once

#include "match3/model/LevelView.h"
#include "match3/model/MoveRanking.h"
#include "player/DisplayInt.h"

#include <array>
#include <memory>
#include <vector>

namespace ORVO::Calls {
struct LevelPlayed;
}

namespace ORVO::Match3 {

struct BlockInternal;
class LevelInternal;

// What happens in one try at a level: for the report that goes to the backend, for the events that count
// finished levels, and for the dialogs at its end.
struct Match3GameStats {
    static constexpr int Colors = 7; // `BlockColor`, with the chestnuts' brown

    bool Won = false;
    int MovesMade = 0;
    int MovesGainedPurchase = 0;
    int MovesGainedLevel = 0; // from move bonuses on the board
    int MovesLeftAtEnd = 0;
    int Fails = 0; // times the moves ran out
    DisplayInt Coins{50};

    std::array<int, Colors> ColorsSpawned{};
    std::array<int, Colors> ColorsDestroyed{};
    int BlockerSpawned = 0; // honey, ivy, and what comes out of mystery bags
    int FallingObjectSpawned = 0;
    std::array<int, 5> BoostersSpawned{}, BoostersTriggered{}; // by radius, from 1
    int FireFlySpawned = 0;
    int FireFlyTriggered = 0;
    int ColorBoosterTilesHit = 0; // also the points for the leaderboard
    bool CanCollectLeaderboardPoints = false;

    int ExtraMovesTiers = 0;                    // of the last extra moves bought
    std::array<std::vector<int>, 3> PowersUsed; // by tool: the moves made before each paid use
    std::vector<int> ShufflesUsed;              // the same for bought shuffles
    int StackerEventTier = 0;                   // whose boosters came at the start
    MoveRankStatistics Ranks;                   // how good the player's moves were

    void CountSpawned(const BlockInternal& block);
    bool HasUsedTools() const; // that the player had paid for
    // What there is to say about the try, on its board as it is now.
    Calls::LevelPlayed Report(LevelInternal& board) const;
};

// A board as it was, to undo moves.
struct PreviousGridState {
    std::shared_ptr<Match3GameStats> Stats;
    LevelView Level;
};

// The running try, or the last one. There is always a record.
struct Match3GameData {
    static std::shared_ptr<Match3GameStats> Stats;
    static void ResetData();
};

}
