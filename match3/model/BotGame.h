#pragma once

#include "match3/model/ScoreMove.h"

#include <atomic>

namespace ORVO::Match3 {

// A whole game without a picture: it does what the scene does between the rules. Boosters that are
// reached by other boosters' blasts set off no third ones, and colour booster that are hit just go.
class BotGame {
public:
    BotGame(const LevelView& view, SharedRandom& random);

    LevelInternal& Level() { return *level; }
    int MovesLeft() const { return level->AmountOfMoves; }
    bool IsWon() const { return level->Attempt->AllGoalsCompleted; }

    // Swaps two neighbours, or taps a booster twice, and plays the turn to its end. False, and nothing
    // has happened, when that is no move.
    bool MakeMove(Point from, Point to);

    // Plays until the level is won or there are no more moves. True when it is won. In so many of a
    // hundred turns the best-ranked move is made, and any other one else: by the board's own chances, or by
    // those of the player.
    bool PlayToTheEnd(const std::atomic<bool>& stop, int bestMoves = 100, SharedRandom* player = nullptr);

private:
    void CollectPoints(const std::vector<ScoreHit>& hits);
    void Settle();
    DroppedItems Drop();

    std::shared_ptr<LevelInternal> level;
    int boostersInMove = 0;
};

}
