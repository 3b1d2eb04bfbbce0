#pragma once

#include "match3/model/ScoreMove.h"
#include "platform/Ref.h"
#include "platform/Signal.h"

#include <atomic>
#include <functional>
#include <memory>
#include <vector>

namespace ORVO {

class Worker;

}

namespace ORVO::Match3 {

class Block;
class Match3Game;

// Knows what moves the board offers. It points one out to a player who hesitates, ranks those that the player
// makes, and makes the best ones itself when the game plays alone.
class MoveAdvice {
public:
    explicit MoveAdvice(Match3Game& game);
    ~MoveAdvice(); // the workers are told to stop, and waited for

    static bool AutoPlay; // the game makes the moves
    static int BestMoves; // so many of 100 are the best one, the others any: a person overlooks things

    std::vector<ScoreMove> PossibleMatches;
    void FindPossibleMatches();
    void LookAgain(float secondsAtRest); // every second, as long as nothing is pointed out

    // --- Hints ---
    void ShowHintIfDue(float secondsAtRest);
    void ShowHint(); // for the best move
    void SetActiveHint(const ScoreMove& hint);
    void DeactivateActiveHint();
    void OnBlockGone(const Block& block); // the board is another one than the hint was for
    const ScoreMove* ActiveHint() const { return activeHint.get(); }
    // Nothing but a double tap on this booster is left: some don't know of that.
    Signal<const ScoreMove&> OnlyDoubleTapLeft;

    // --- Ranking ---
    void CalculateAutoMove();
    void PlayAutoMove(float secondsAtRest);
    void RankPlayerMove(const TileInternal& to, const TileInternal& from);

private:
    // On a thread of its own, or at once when nobody watches.
    using RankingResult = std::function<void()>;
    void Rank(std::function<RankingResult(const std::atomic<bool>& stop)> work);

    Match3Game& game;
    std::unique_ptr<ScoreMove> activeHint;
    std::vector<Ref<Block>> hintedBlocks;                      // that it makes wiggle
    std::shared_ptr<const std::vector<ScoreMove>> rankedMoves; // of the board as it is, the best first
    std::vector<std::unique_ptr<Worker>> workers;
};

}
