/*
 * Sets up a player's leaderboard against made-up rivals and works out their scores from the time
 * that has passed. Open picks the rivals and sets the end times; Update then fills in scores, the
 * player's name and the positions. Both seed their draws from the bucket's id, so a rival's score
 * can be computed afresh at each update without jumping about.
 */
#include "backend/LeaderBoardPlan.h"

#include "backend/Accounts.h"
#include "base/Checksum.h"
#include "base/Random.h"

#include <algorithm>
#include <cmath>

namespace ORVO {

static constexpr std::int64_t Minute = 60000, Hour = 60 * Minute;
static constexpr std::string_view RivalId = "rival-"; // and a number: the higher, the keener

static int NumberOf(const LeaderBoardPlayer& rival) {
    return ParseInt(rival.PlayerId.substr(RivalId.size()));
}

void LeaderBoardPlan::SetEnd(LeaderBoard& board, std::int64_t end) const {
    board.EndTime = end;
    board.CalculationEndTime = end + CalculationMinutes * Minute;
    board.ResultsEndTime = board.CalculationEndTime + ResultsHours * Hour;
}

void LeaderBoardPlan::Open(Account& account, std::int64_t now) const {
    const PlayerEvent& gate = *account.Player.Match3Events.Find(LiveOpsEventType::Leaderboard);
    // Replaces a board that is still there. The player must already have an event of the
    // Leaderboard type, for its id and skin are taken over.
    LeaderBoard& board = account.Player.LeaderBoard.emplace();
    board.EventId = gate.Id;
    board.SkinId = gate.LiveOpsEvent.SkinId;
    board.Bucket.BucketId = account.Id + " " + ToText(gate.Id);
    board.Bucket.Capacity = Capacity;
    SetEnd(board, now + Hours * Hour);

    // Whoever comes first in a list that is shuffled for this board.
    SharedRandom random(int(Checksum(board.Bucket.BucketId)));
    std::vector<Rival> rivals = Rivals;
    const int count = std::min(Capacity - 1, int(rivals.size()));
    for (int i = 0; i < count; ++i) {
        // Draws only from the places not yet used, so no entry of the list comes twice. The number
        // is the order of drawing, so how keen a rival is doesn't depend on the name.
        std::swap(rivals[i], rivals[random.Draw(i, int(rivals.size()))]);
        LeaderBoardPlayer rival{.PlayerId = std::string(RivalId) + ToText(i)};
        rival.Metadata.Set("Name", rivals[i].Name);
        rival.Metadata.Set("AvatarUrl", rivals[i].AvatarUrl);
        board.Bucket.Players.push_back(std::move(rival));
    }
    board.Bucket.Players.push_back({.PlayerId = account.Id});
}

// `time` is the part of the board's days that has passed.
int LeaderBoardPlan::PointsOf(const std::string& bucket, int rival, double time) const {
    constexpr int perLevel = 16, now = 10000;
    constexpr double idle = 0.03, keen = 1.85; // what the last and the first make of a normal player's points
    // The power keeps most rivals below a normal player: with a Capacity of 51, rival 0 gets about
    // 0.03, rival 25 about 0.65 and rival 49 about 1.82.
    const double zeal = idle + (keen - idle) * std::pow((rival + 0.5) / (Capacity - 1), 1.6);
    const int levels = int(std::lround(zeal * DailyPoints * Hours / 24 / perLevel));
    SharedRandom random(int(Checksum(bucket + " " + ToText(rival))));
    int points = 0;
    for (int i = 0; i < levels; ++i) {
        // Both draws are made even for a level that doesn't count yet. Skipping one would shift
        // all later draws, and points already shown could change. Tiles run from 8 to 24, 16 on
        // average.
        const int moment = random.Draw(-now / 20, now); // some were here before the player
        const int tiles = random.Draw(perLevel / 2, perLevel * 3 / 2 + 1);
        if (moment <= time * now)
            points += tiles;
    }
    return points;
}

void LeaderBoardPlan::Update(Account& account, std::int64_t now) const {
    if (!account.Player.LeaderBoard)
        return;
    LeaderBoard& board = *account.Player.LeaderBoard;
    // 12 hours into a board of 48 this is 0.25. At 1 all levels count, so rivals gain nothing
    // after the end.
    const double time = std::min(1 - double(board.EndTime - now) / double(Hours * Hour), 1.0);
    std::vector<LeaderBoardPlayer>& players = board.Bucket.Players;
    // Whoever lost their name with a damaged value.
    std::erase_if(players, [&](const LeaderBoardPlayer& player) {
        int number = 0;
        // NumberOf needs the prefix and a number behind it, so other ids must go before scoring
        // and sorting.
        return player.PlayerId != account.Id &&
               (!player.PlayerId.starts_with(RivalId) ||
                !TryParseInt(player.PlayerId.substr(RivalId.size()), number));
    });
    if (!board.Find(account.Id))
        players.push_back({.PlayerId = account.Id});
    for (LeaderBoardPlayer& player : players)
        if (player.PlayerId == account.Id) {
            player.Metadata.Set("Name", account.Profile.DisplayName.value_or(""));
            player.Metadata.Set("AvatarUrl", account.Profile.AvatarUrl);
        } else
            player.Score = PointsOf(board.Bucket.BucketId, NumberOf(player), time);
    // Of equals the player is the first.
    auto rank = [&](const LeaderBoardPlayer& player) {
        // Scores are negated to put the highest first. At 300 points each, the player's -1 comes
        // before rival 0, and rival 0 before rival 1.
        return player.PlayerId == account.Id ? std::pair(-player.Score, -1)
                                             : std::pair(-player.Score, NumberOf(player));
    };
    std::sort(players.begin(), players.end(),
              [&](const auto& one, const auto& other) { return rank(one) < rank(other); });
    for (std::size_t i = 0; i < players.size(); ++i)
        players[i].Position = int(i);
}

}
