/*
 * Counts what happens in a try at a level and turns the counts into the LevelPlayed report. Stats
 * is shared, and ResetData swaps in a new record instead of clearing the old one, so whoever still
 * holds the old pointer keeps its numbers. Report takes goals, settings and automatic matches from
 * the board as it stands at the call, and the rest from the counters.
 */
#include "session/Match3GameData.h"

#include "match3/model/BlockInternal.h"
#include "match3/model/Goals.h"
#include "match3/model/LevelInternal.h"
#include "player/calls/LevelCalls.h"

#include <algorithm>
#include <numeric>

namespace ORVO::Match3 {

namespace {

// Goes by way of text with two decimals, so 66.6667 becomes 66.67.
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

}

std::shared_ptr<Match3GameStats> Match3GameData::Stats = std::make_shared<Match3GameStats>();

void Match3GameData::ResetData() { Stats = std::make_shared<Match3GameStats>(); }

bool Match3GameStats::HasUsedTools() const {
    return !ShufflesUsed.empty() ||
           std::any_of(PowersUsed.begin(), PowersUsed.end(), [](const auto& uses) { return !uses.empty(); });
}

// A block is counted once at most, by the first test that fits, so the order decides where one
// goes that would pass several. Boosters count by Layers from 1 to 4; slot 0 of the five gets
// nothing.
void Match3GameStats::CountSpawned(const BlockInternal& block) {
    if (block.IsColorBlock() && block.Color)
        ++ColorsSpawned[int(*block.Color)];
    else if (block.IsChestnut())
        ++ColorsSpawned[int(BlockColor::Brown)];
    else if (block.IsFallingObject())
        ++FallingObjectSpawned;
    else if (block.IsColorBooster())
        ++FireFlySpawned;
    else if (block.IsBooster() && block.Layers > 0 && block.Layers < int(BoostersSpawned.size()))
        ++BoostersSpawned[block.Layers];
}

Calls::LevelPlayed Match3GameStats::Report(LevelInternal& board) const {
    Calls::LevelPlayed report;
    report.LevelVersion = board.Settings->Version;
    report.MovesStart = board.Settings->AmountOfMovesStart;
    report.MovesUsed = MovesMade;
    report.MovesGainedPurchase = MovesGainedPurchase;
    report.MovesGainedLevel = MovesGainedLevel;
    report.MovesLeft = MovesLeftAtEnd;
    report.Won = Won;
    report.CoinsGained = Won ? Coins.GetRealValue() : 0;
    report.Difficulty = int(board.Settings->Difficulty);

    constexpr int brown = int(BlockColor::Brown); // comes last
    // Brown is index 6 of 7, so the first six go over here, and the spawned browns become
    // ChestnutsSpawned below.
    std::copy_n(ColorsSpawned.begin(), brown, report.ColorsSpawned.begin());
    std::copy_n(ColorsDestroyed.begin(), brown, report.ColorsDestroyed.begin());
    report.BlockersSpawned = BlockerSpawned;
    report.FallingObjectsSpawned = FallingObjectSpawned;
    report.ChestnutsSpawned = ColorsSpawned[brown];
    // Slot 0 is left out, so radius 1 lands in the report's slot 0 and radius 4 in slot 3.
    std::copy(BoostersSpawned.begin() + 1, BoostersSpawned.end(), report.BoostersSpawned.begin());
    std::copy(BoostersTriggered.begin() + 1, BoostersTriggered.end(), report.BoostersTriggered.begin());
    report.ColorBoostersSpawned = FireFlySpawned;
    report.ColorBoostersTriggered = FireFlyTriggered;
    report.ColorBoosterTilesHit = ColorBoosterTilesHit;
    report.ExtraMovesTier = ExtraMovesTiers;
    report.StackerEventTier = StackerEventTier;
    for (int power = 0; power < 3; ++power) {
        report.PowersUsed[power] = int(PowersUsed[power].size());
        report.PowersUsedAtMoves[power] = List(PowersUsed[power]);
    }
    report.ShufflesUsed = int(ShufflesUsed.size());
    report.ShufflesUsedAtMoves = List(ShufflesUsed);

    // Avoids dividing by zero when the try ended without a move. A rank sum of 3.5 over 5 moves is
    // reported as 70.
    auto perMove = [&](double sum) { return MovesMade > 0 ? sum / MovesMade : 0; };
    const std::vector<double>& best = Ranks.BestMoveScores;
    double total = std::accumulate(best.begin(), best.end(), 0.0);
    report.AverageMoveRank = Rounded(perMove(Ranks.AverageMoveRank) * 100);
    report.AverageScoreDifference = Rounded(perMove(Ranks.MoveScoreDifference));
    report.BestMovesMade = Ranks.BestMovesMade;
    report.MoveRanks = List(Ranks.AverageMoveRanks);
    report.MoveScores = List(Ranks.MoveScores);
    report.BestMoveScores = List(best);
    report.MoveLocations = Join(Ranks.MoveLocations, ",");
    report.BestScoresTotal = Rounded(total);
    // Divided by the number of scores, not by MovesMade.
    report.BestScoresAverage = best.empty() ? 0 : Rounded(total / double(best.size()));
    report.AutoMatches = board.Attempt->AutoMatches.load();
    report.MoveRankIndices = List(Ranks.AverageMoveRanksIndex);
    report.PossibleMoveCounts = List(Ranks.PossibleMoves);

    auto completion = [&](std::size_t goal) {
        return Rounded(GetGoalCompletionPercentage(board.Goals[goal], board) * 100);
    };
    // The lambda reads its goal without a check, so the size has to be tested first. Goals after
    // the second aren't reported.
    report.GoalACompletion = board.Goals.empty() ? 0 : completion(0);
    if (board.Goals.size() > 1)
        report.GoalBCompletion = completion(1);
    return report;
}

}
