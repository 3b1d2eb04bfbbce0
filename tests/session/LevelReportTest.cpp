#include "match3/model/LevelBuilder.h"
#include "player/calls/LevelCalls.h"
#include "session/Match3GameData.h"
#include "tests/KeptText.h"

#include <gtest/gtest.h>
#include <numeric>

using namespace ORVO;
using namespace ORVO::Match3;

// Whoever balances the levels reads each number under its name.
TEST(LevelReport, EachNumberHasItsPlace) {
    LevelView view;
    FromJson(Json::ParseOrThrow(ReadFile("tests/backend/levels/level_0001.json")), view);
    view.Difficulty = LevelDifficulty::Hard;
    view.Goals.front().Collected = view.Goals.front().Needed / 2;
    view.Goals.push_back({.GoalType = GoalType::Blue, .Needed = 8, .Collected = 2});
    SharedRandom random(1);
    const auto board = BuildLevel(view, PlayType::Bot, std::make_shared<LevelAttempt>(random));
    board->Attempt->AutoMatches = 3;

    Match3GameStats stats;
    int next = 100; // each has one of its own
    auto fill = [&](auto&... counts) { ((counts = ++next), ...); };
    fill(stats.MovesGainedPurchase, stats.MovesGainedLevel, stats.MovesLeftAtEnd, stats.BlockerSpawned,
         stats.FallingObjectSpawned, stats.FireFlySpawned, stats.FireFlyTriggered, stats.ColorBoosterTilesHit,
         stats.ExtraMovesTiers, stats.StackerEventTier, stats.Ranks.BestMovesMade);
    for (auto* counts : {&stats.ColorsSpawned, &stats.ColorsDestroyed})
        std::iota(counts->begin(), counts->end(), next += 10);
    for (auto* counts : {&stats.BoostersSpawned, &stats.BoostersTriggered})
        std::iota(counts->begin(), counts->end(), next += 10);
    stats.Won = true;
    stats.MovesMade = 4;
    stats.PowersUsed = {{{1}, {2, 3}, {1, 2, 4}}};
    stats.ShufflesUsed = {0, 3};
    stats.Ranks.AverageMoveRank = 2.5;
    stats.Ranks.MoveScoreDifference = 9;
    stats.Ranks.AverageMoveRanks = {100, 33.333};
    stats.Ranks.BestMoveScores = {12, 7.505};
    stats.Ranks.MoveScores = {11, 7};
    stats.Ranks.MoveLocations = {"a", "b"};
    stats.Ranks.AverageMoveRanksIndex = {0, 6};
    stats.Ranks.PossibleMoves = {9, 8};

    std::string text;
    const Json report = ToJson(stats.Report(*board));
    for (const auto& [name, value] : report.Members())
        text += name + " " + value.Dump() + "\n";
    stats.Won = false;
    text += "lost: coins_gained " + ToText(stats.Report(*board).CoinsGained) + "\n";
    CompareWithKept("kept", text);
}

// Whoever leaves the level loses them, and is warned.
TEST(LevelReport, WhatThePlayerHadPaidForWasUsed) {
    Match3GameStats nothing, tool, shuffle;
    tool.PowersUsed[2] = {1};
    shuffle.ShufflesUsed = {0};
    EXPECT_FALSE(nothing.HasUsedTools());
    EXPECT_TRUE(tool.HasUsedTools());
    EXPECT_TRUE(shuffle.HasUsedTools());
}
