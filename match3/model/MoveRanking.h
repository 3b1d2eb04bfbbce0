#pragma once

#include "match3/model/ScoreMove.h"

#include <atomic>
#include <string>

namespace ORVO::Match3 {

// Judges moves: each one is played out to the end on its own copy of the board. It works on copies
// alone (`GetGridCopy`), so it can run beside the game, and ends early when it is told to stop.

// Every move of the board with its score, the best one first. None when it was stopped.
std::vector<ScoreMove> GetPossibleMovesAndCalculateScore(LevelInternal& copy, const std::atomic<bool>& stop);

// How a move of the player compares with what was possible.
struct PlayerMoveRank {
    int Index = 0; // 0 for the best move
    int Count = 0;
    double Score = 0;
    double BestScore = 0;
    std::string Location;
};

// `copy` shows the board after the player's swap. When the moves of the board before it have been
// ranked already, they can be given.
std::optional<PlayerMoveRank> CalculateMoveScoreAndRank(LevelInternal& copy, Point to, Point from,
                                                        const std::vector<ScoreMove>* rankedMoves,
                                                        const std::atomic<bool>& stop);

// What the report of a level says about the player's moves.
struct MoveRankStatistics {
    double AverageMoveRank = 0; // sums; the reader divides them
    double MoveScoreDifference = 0;
    int BestMovesMade = 0;
    std::vector<double> AverageMoveRanks; // in per cent
    std::vector<double> BestMoveScores;
    std::vector<double> MoveScores;
    std::vector<std::string> MoveLocations;
    std::vector<int> AverageMoveRanksIndex;
    std::vector<int> PossibleMoves;

    void Add(const PlayerMoveRank& move);
};

// Falling objects leave the board where nothing holds them. Returns how many.
int RemoveFallingObjectsOnExitTiles(LevelInternal& level);

}
