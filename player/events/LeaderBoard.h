#pragma once

#include "base/Json.h"
#include "player/Resource.h"

namespace ORVO {

// The small group of players that this player competes with for a few days.
struct LeaderBoardPlayer {
    std::string PlayerId;
    int Score = 0;
    int Position = 0; // 0 is the first place
    OrderedMap<std::string, Json> Metadata;

    template<class Archive> void Fields(Archive& a) {
        a("PlayerId", PlayerId)("Score", Score)("Position", Position)("Metadata", Metadata);
    }
};

struct BucketInfo {
    std::string BucketId;
    int Capacity = 0;
    std::vector<LeaderBoardPlayer> Players; // by position

    template<class Archive> void Fields(Archive& a) {
        a("BucketId", BucketId)("Capacity", Capacity)("Players", Players);
    }
};

enum class LeaderboardState { None, Gate, Leaderboard, Calculating, Results, Unclaimed };

struct LeaderBoardRewards;

struct LeaderBoard {
    int EventId = 0; // whose gate has led here
    std::string SkinId;
    std::int64_t EndTime = 0;            // of scoring
    std::int64_t CalculationEndTime = 0; // results are shown from here on
    std::int64_t ResultsEndTime = 0;
    BucketInfo Bucket;
    bool Rewarded = false;
    Resources Paid; // so far: a clock that was ahead may have ended it early
    bool LevelStarted = false;

    // `None` once it is over and has paid: then it is only a memory, and the next gate may open.
    LeaderboardState GetState(std::int64_t now) const;
    const LeaderBoardPlayer* Find(const std::string& playerId) const;
    // The prize for the place in the end, once, less what has been paid for it already.
    bool IsPrizeDue(std::int64_t now) const { return !Rewarded && CalculationEndTime <= now; }
    Resources TakePrize(const LeaderBoardRewards& rewards, const std::string& playerId, std::int64_t now);

    template<class Archive> void Fields(Archive& a) {
        a("EventId", EventId)("SkinId", SkinId)("EndTime", EndTime);
        a("CalculationEndTime", CalculationEndTime)("ResultsEndTime", ResultsEndTime)("Bucket", Bucket);
        a("Rewarded", Rewarded)("Paid", Paid)("LevelStarted", LevelStarted);
    }
};

struct LeaderBoardRewards {
    OrderedMap<std::string, std::string> Positions; // place from 0, as text → key of `Rewards`
    OrderedMap<std::string, Resources> Rewards;     // "other" is for every place that isn't listed

    const Resources* GetRewards(int position) const {
        return Rewards.Find(Positions.Get(ToText(position), "other"));
    }
    bool IsWinningPosition(int position) const { return Positions.Contains(ToText(position)); }

    template<class Archive> void Fields(Archive& a) { a("Positions", Positions)("Rewards", Rewards); }
};

}
