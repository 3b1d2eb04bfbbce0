/*
 * Tells from the clock which phase a leaderboard is in, and works out the prize for the player's
 * final place. Both depend on `Rewarded`: `TakePrize` sets it, and `GetState` then stops reporting
 * an unclaimed board.
 */
#include "player/events/LeaderBoard.h"

namespace ORVO {

LeaderboardState LeaderBoard::GetState(std::int64_t now) const {
    if (now < EndTime)
        return LeaderboardState::Leaderboard;
    if (now < CalculationEndTime)
        return LeaderboardState::Calculating;
    if (now < ResultsEndTime)
        return LeaderboardState::Results;
    return Rewarded ? LeaderboardState::None : LeaderboardState::Unclaimed;
}

const LeaderBoardPlayer* LeaderBoard::Find(const std::string& playerId) const {
    for (const LeaderBoardPlayer& player : Bucket.Players)
        if (player.PlayerId == playerId)
            return &player;
    return nullptr;
}

Resources LeaderBoard::TakePrize(const LeaderBoardRewards& rewards, const std::string& playerId,
                                 std::int64_t now) {
    if (!IsPrizeDue(now))
        return {};
    // Set before the lookup, so a player who isn't in the bucket, or has no prize, isn't asked
    // again.
    Rewarded = true;
    const LeaderBoardPlayer* player = Find(playerId);
    const Resources* prize = player ? rewards.GetRewards(player->Position) : nullptr;
    if (!prize || prize->empty())
        return {};
    // Places that aren't listed get just the first item of their prize.
    Resources due = rewards.IsWinningPosition(player->Position) ? *prize : Resources{prize->front()};
    for (Resource& reward : due)
        for (const Resource& paid : Paid)
            if (paid.ResourceType == reward.ResourceType && paid.ID == reward.ID)
                reward.Amount -= paid.Amount;
    std::erase_if(due, [](const Resource& reward) { return reward.Amount <= 0; });
    Paid.insert(Paid.end(), due.begin(), due.end());
    return due;
}

}
