#include "base/Text.h"
#include "match3/model/Goals.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/services/Analytics.h"
#include "player/LevelRecords.h"
#include "session/Match3GameData.h"
#include "session/PlayFabManager.h"
#include "session/PlayFabRequestQueue.h"
#include "session/Player.h"
#include "session/YumbrelLife.h"
#include "session/services/GameAnalytics.h"

#include <numeric>

namespace ORVO::Match3 {

namespace {

double Rounded(double number) { return ParseReal(Fixed(number, 2)); }

std::string List(const std::vector<int>& numbers) {
    std::vector<std::string> texts;
    for (int number : numbers)
        texts.push_back(ToText(number));
    return Join(texts, ",");
}
std::string List(const std::vector<double>& numbers) {
    std::vector<std::string> texts;
    for (double number : numbers)
        texts.push_back(ToText(Rounded(number)));
    return Join(texts, ",");
}

Json::Object BeginReport(const LevelInternal& board) {
    const Player& player = Player::Instance;
    Json::Object report = {{"level", player.CurrentLevel},
                           {"level_name", player.CurrentLevelName},
                           {"level_version", board.Settings->Version}};
    for (int slot = 0; slot < 3; ++slot)
        report.push_back({Format("used_booster_{0}", slot + 1), player.boosterStates[slot]});
    return report;
}

}

// With the first move: until then the player can leave for nothing.
void Match3Game::StartLevel() {
    if (Started)
        return;
    Player& player = Player::Instance;
    CrashReporter::Get().Log(Format("Match3 Start Level: {0}", player.CurrentLevel));
    Match3GameStats& stats = *Match3GameData::Stats;
    stats.Coins = DisplayInt(PlayFabManager::Title.Globals.LevelCoins(int(Board().Settings->Difficulty)));
    if (!IsTestLevel) {
        player.StartLevel();
        const PlayerEvent* leaderboardEvent = player.Match3Events.Find(LiveOpsEventType::Leaderboard);
        std::int64_t now = PlayFabManager::GetServerTimeMilliseconds();
        stats.CanCollectLeaderboardPoints = (leaderboardEvent && !leaderboardEvent->Completed) ||
                                            (player.LeaderBoard && now < player.LeaderBoard->EndTime);
        SendLevelStartToPlayFab();
    }
    YumbrelLife::Instance->MeasureFPS(2);
    Started = true;
}

void Match3Game::SendLevelStartToPlayFab() {
    Json::Object report =
        PlayFabRequestQueue::ExecuteCloudFunction("Level-LevelStarted", BeginReport(Board()));
    GameAnalytics::TrackCustomEvent("level_started", std::move(report), false);
}

void Match3Game::SendLevelQuitToPlayFab() {
    PlayFabRequestQueue::ExecuteCloudFunction("Level-LevelQuit", BeginReport(Board()), false);
}

void Match3Game::SendLevelFinishToPlayFab(bool quit) {
    const Player& player = Player::Instance;
    const LevelInternal& board = Board();
    const LevelSettings& settings = *board.Settings;
    Match3GameStats& stats = *Match3GameData::Stats;
    const MoveRankStatistics& ranks = stats.Ranks;

    Json::Object report;
    auto add = [&](std::string name, Json value) { report.push_back({std::move(name), std::move(value)}); };
    add("level", player.CurrentLevel);
    add("level_name", player.CurrentLevelName);
    add("booster_double_tap_last_level", player.BoosterDoubleTapLastLevel);
    add("level_version", settings.Version);
    add("moves_start", settings.AmountOfMovesStart);
    add("moves_used", stats.MovesMade);
    add("moves_gained_purchase", stats.MovesGainedPurchase);
    add("moves_gained_level", stats.MovesGainedLevel);
    add("moves_left", stats.MovesLeftAtEnd);
    add("won", stats.Won);
    add("level_quit", quit);
    add("times_played", player.CurrentLevelTries);
    add("coins_gained", stats.Won ? stats.Coins.GetRealValue() : 0);
    add("spicy_level", settings.Difficulty);
    for (int color = 0; color < 6; ++color)
        add(std::string("distribution_0_") + char('a' + color), stats.ColorsSpawned[color]);
    add("distribution_blocker", stats.BlockerSpawned);
    add("distribution_10", stats.FallingObjectSpawned);
    add("distribution_14", stats.ColorsSpawned[int(BlockColor::Brown)]);
    for (int radius = 1; radius <= 4; ++radius)
        add(Format("booster_size_{0}", radius), stats.BoostersSpawned[radius]);
    add("booster_size_10", stats.FireFlySpawned);
    for (int radius = 1; radius <= 4; ++radius)
        add(Format("booster_triggered_size_{0}", radius), stats.BoostersTriggered[radius]);
    add("booster_triggered_size_10", stats.FireFlyTriggered);
    add("color_booster_tiles_hit", stats.ColorBoosterTilesHit);
    for (auto [name, color] : {std::pair{"purple", BlockColor::Purple},
                               {"blue", BlockColor::Blue},
                               {"white", BlockColor::White},
                               {"red", BlockColor::Red},
                               {"orange", BlockColor::Orange},
                               {"green", BlockColor::Green}})
        add(std::string(name) + "_destroyed", stats.ColorsDestroyed[int(color)]);
    for (int power = 0; power < 3; ++power)
        add(Format("power_{0}_spend", power + 1), stats.PowersUsed[power].size());
    add("extra_moves_tier", stats.ExtraMovesTiers);
    for (int slot = 0; slot < 3; ++slot)
        add(Format("used_booster_{0}", slot + 1), player.boosterStates[slot]);

    auto perMove = [&](double sum) { return stats.MovesMade > 0 ? sum / stats.MovesMade : 0; };
    double bestScores = std::accumulate(ranks.BestMoveScores.begin(), ranks.BestMoveScores.end(), 0.0);
    add("avg_move_rank", Rounded(perMove(ranks.AverageMoveRank) * 100));
    add("avg_move_score_difference", Rounded(perMove(ranks.MoveScoreDifference)));
    add("best_moves_made", ranks.BestMovesMade);
    add("made_move_ranks", List(ranks.AverageMoveRanks));
    add("made_move_scores", List(ranks.MoveScores));
    add("best_move_scores", List(ranks.BestMoveScores));
    add("made_move_locations", Join(ranks.MoveLocations, ","));
    add("max_move_score_total", Rounded(bestScores));
    add("max_move_score_avg",
        ranks.BestMoveScores.empty() ? 0.0 : Rounded(bestScores / double(ranks.BestMoveScores.size())));
    add("auto_matches", board.Attempt->AutoMatches.load());
    add("made_move_ranks_index", List(ranks.AverageMoveRanksIndex));
    add("possible_move_count", List(ranks.PossibleMoves));
    add("event_stacking_tier", stats.StackerEventTier);
    add("CannotShuffle", CannotShuffle);
    add("skill_1_spend", stats.ShufflesUsed.size());
    for (int power = 0; power < 3; ++power)
        add(Format("power_{0}_spend_moves", power + 1), List(stats.PowersUsed[power]));
    add("skill_1_spend_moves", List(stats.ShufflesUsed));
    auto completion = [&](std::size_t goal) {
        return board.Goals.size() > goal ? GetGoalCompletionPercentage(board.Goals[goal], board) * 100 : 0;
    };
    add("goal_a_percentage", Rounded(stats.GoalACompletionPercentage = completion(0)));
    if (board.Goals.size() > 1)
        add("goal_b_percentage", Rounded(stats.GoalBCompletionPercentage = completion(1)));

    report = PlayFabRequestQueue::ExecuteCloudFunction("Level-LevelPlayed", std::move(report), false);
    GameAnalytics::TrackCustomEvent("level_played", std::move(report), false);
}

}
