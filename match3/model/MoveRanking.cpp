/*
 * Ranks the moves open to the player by playing each one out and scoring what it leads to. A move
 * takes its first hits, then falls and cascades until the board rests, then streams and
 * butterflies have their turn, each followed by cascades of their own. The score comes last, since
 * it reads the final board. The place of the player's own move is looked up in the sorted list. A
 * stop ends the work between steps, and the ranking then comes back empty rather than half scored.
 */
#include "match3/model/MoveRanking.h"

#include "base/Text.h"
#include "match3/model/AffectedFields.h"
#include "match3/model/Creatures.h"
#include "match3/model/Goals.h"
#include "match3/model/GridUpdate.h"
#include "match3/model/MoveExecution.h"
#include "match3/model/MoveFinding.h"
#include "match3/model/MoveScores.h"
#include "match3/model/Streams.h"

#include <algorithm>

namespace ORVO::Match3 {

namespace {

// Growers that are full throw their blocks, which isn't tried out.
void ResetSpawnedGrowingTiles(LevelInternal& level) {
    for (int grower : level.Settings->Growers)
        if (level.Grid[grower].GetGrowerStage() > 2)
            level.Grid[grower].ResetGrowerStage();
}

// Until nothing moves and nothing matches any more.
void ProcessDroppedBlocks(ScoreMove& move, DroppedItems dropped, bool atLeastOnce,
                          const std::atomic<bool>& stop) {
    LevelInternal& level = *move.Level;
    bool removed = false;
    // A board on which blocks go round in circles never comes to rest.
    for (int pass = 0; pass < level.Grid.IndexCount() && !stop; ++pass) {
        // Things that left through an exit keep the loop going even if nothing dropped. The first
        // pass can be forced, so that matches and exits are looked at once although nothing has
        // moved.
        if (dropped.Count() == 0 && !removed && !(atLeastOnce && pass == 0))
            return;
        std::vector<ScoreMatch> matches = GetAllMatchesInGrid(level);
        for (ScoreMatch& match : matches)
            SetAffectedFields(move, match);
        ExecuteMatches(move, matches, dropped);
        int leaving = RemoveFallingObjectsOnExitTiles(level);
        move.DroppedFallingItems += leaving;
        removed = leaving > 0;
        // Taken after the exits are cleared, so that blocks can fall into the gaps. The next pass
        // uses it to place the boosters of its matches.
        dropped = GetDroppingItems(level);
        ResetSpawnedGrowingTiles(level);
    }
}

void PlayOut(ScoreMove& move, const std::atomic<bool>& stop) {
    LevelInternal& level = *move.Level;
    // Each step needs the board at rest from the one before, so the order must be kept.
    ProcessDroppedBlocks(move, GetDroppingItems(level), true, stop);
    ProcessDroppedBlocks(move, MoveStreams(level), false, stop);
    ProcessDroppedBlocks(move, MoveButterflies(level), false, stop);
}

double GetGoalScore(ScoreMove& move) {
    double score = 0;
    for (const Goal& goal : move.Level->Goals)
        score += goal.IsMet() ? 0 : GetMissionScore(move, goal);
    return score;
}

double GetScoreForOpeningFields(const ScoreMove& move) {
    int fields = 0;
    // Each field opened beyond the original count is worth 2, so three more give 6; a loss counts
    // as 0.
    for (const TileInternal& tile : move.Level->Grid)
        fields += !tile.IsEmpty();
    return std::max(2 * (fields - move.OriginalOpenFields.Count()), 0);
}

double GetBoosterCreationScore(const ScoreMove& move) {
    double score = 0;
    for (const ScoreMatch& match : move.Matches)
        if (match.MatchType == MatchType::Swap) {
            // Indexed by the number of tiles: three give nothing, four 2, five 10, and seven or
            // more 40.
            constexpr int byTiles[] = {0, 0, 0, 0, 2, 10, 20, 40};
            score += byTiles[std::min<std::size_t>(match.MatchedTiles.size(), 7)];
        }
    return score;
}

// Further down, more will fall.
double GetScoreForGridLocation(const ScoreMove& move) {
    // The lower of the two tiles counts: row 0 gives 2, row 2 gives 1, and from row 4 on there is
    // nothing.
    return std::max(2 - 0.5 * std::min(move.TileFrom->Location.Y, move.TileTo->Location.Y), 0.0);
}

void CalculateScore(ScoreMove& move) {
    AddTileScore(move);
    move.AddScore(GetGoalScore(move), "GoalScore");
    move.AddScore(GetScoreForOpeningFields(move), "OpeningFieldsScore");
    move.AddScore(GetBoosterCreationScore(move), "BoosterCreationScore");
    move.AddScore(GetScoreForGridLocation(move), "GridLocationScore");
    // What grows when it is left alone comes first.
    if (move.HasHitHoney)
        move.AddScore(move.Score, "HoneyScore");
    if (move.HasHitIvy)
        move.AddScore(move.Score, "IvyScore");
}

}

std::vector<ScoreMove> GetPossibleMovesAndCalculateScore(LevelInternal& copy, const std::atomic<bool>& stop) {
    std::vector<ScoreMove> moves = GetAllPossibleMatchesInGrid(copy);
    // All first hits come before anything drops: both can draw from the same generator.
    for (ScoreMove& move : moves) {
        if (stop)
            return {};
        for (ScoreMatch& match : move.Matches)
            SetAffectedFields(move, match);
        ExecuteMove(move, true);
    }
    for (ScoreMove& move : moves) {
        if (stop)
            return {};
        PlayOut(move, stop);
        CalculateScore(move);
    }
    if (stop)
        return {};
    // Stable, so that equal moves keep the order in which they were found and ranks can be
    // repeated.
    std::stable_sort(moves.begin(), moves.end(),
                     [](const ScoreMove& a, const ScoreMove& b) { return a.ComesBefore(b); });
    return moves;
}

std::optional<PlayerMoveRank> CalculateMoveScoreAndRank(LevelInternal& copy, Point to, Point from,
                                                        const std::vector<ScoreMove>* rankedMoves,
                                                        const std::atomic<bool>& stop) {
    // Holds the list if it has to be made here. rankedMoves then points to it, so it must live
    // until the result is built.
    std::vector<ScoreMove> own;
    if (!rankedMoves || rankedMoves->empty()) {
        // The two blocks change places before the moves are searched. Both points must have a
        // tile, as neither is checked for null.
        TileInternal *a = copy.Grid.At(to), *b = copy.Grid.At(from);
        BlockInternal* block = a->GetBlock();
        a->SetBlock(b->GetBlock());
        b->SetBlock(block);
        own = GetPossibleMovesAndCalculateScore(copy, stop);
        rankedMoves = &own;
    }
    // A swap counts in either direction. A double tap has one tile for both ends and fits if that
    // is either of the two points.
    auto isPlayers = [&](const ScoreMove& move) {
        Point one = move.TileFrom->Location, other = move.TileTo->Location;
        return (one == from && other == to) || (one == to && other == from) ||
               (one == other && (one == to || one == from));
    };
    auto found = std::find_if(rankedMoves->begin(), rankedMoves->end(), isPlayers);
    if (found == rankedMoves->end())
        return {};
    return PlayerMoveRank{int(found - rankedMoves->begin()), int(rankedMoves->size()), found->Score,
                          rankedMoves->front().Score, Format("{0}x{1}-{2}x{3}", to.X, to.Y, from.X, from.Y)};
}

void MoveRankStatistics::Add(const PlayerMoveRank& move) {
    // The index starts at 0, so the best move has rank 0, and index 2 of 8 moves gives 0.25. The
    // list takes this as 25, while AverageMoveRank sums up the plain fraction. Count must not be
    // 0.
    double rank = double(move.Index) / move.Count;
    AverageMoveRanks.push_back(rank * 100);
    MoveScores.push_back(move.Score);
    BestMoveScores.push_back(move.BestScore);
    AverageMoveRank += rank;
    MoveScoreDifference += move.BestScore - move.Score;
    MoveLocations.push_back(move.Location);
    AverageMoveRanksIndex.push_back(move.Index);
    PossibleMoves.push_back(move.Count);
    // Compares scores and not places, so a move that ties with the best counts as well.
    BestMovesMade += move.Score == move.BestScore;
}

int RemoveFallingObjectsOnExitTiles(LevelInternal& level) {
    int removed = 0;
    for (int exit : level.Settings->Exits) {
        TileInternal& tile = level.Grid[exit];
        // Blockers, a bubble or ice hold the object back on its exit until they are gone.
        if (tile.HasBlock() && tile.GetBlock()->IsFallingObject() && !tile.HasBlockers() &&
            !tile.HasBubble() && tile.GetBlock()->Ice == 0) {
            tile.RemoveBlock();
            CollectGoal(level, GoalType::Falling);
            ++removed;
        }
    }
    return removed;
}

}
