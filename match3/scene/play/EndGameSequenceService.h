#pragma once

#include "platform/Routine.h"
#include "platform/Signal.h"

#include <vector>

namespace ORVO::Match3 {

class Match3Game;
class Tile;
struct TileInternal;

// The reward for moves to spare: when a level is won, every booster left on the board goes off, the moves
// that are left become boosters too, and all of them pay coins.
class EndGameSequenceService {
public:
    explicit EndGameSequenceService(Match3Game& game);

    bool HasFinale() const; // the first wins come at once
    void StartEndGameSequence();
    void SkipEndSequence(); // the player has seen enough, and is paid all the same
    int CoinsLeft() const;  // that a skip would pay

    Signal<> GoalsCompleted; // now coins are counted
    Signal<> CanBeSkipped;
    Signal<> MoveTurnedIntoBooster;
    Signal<> Ended;

private:
    Routine Run();
    Routine TurnMovesIntoBoosters();
    void CreateBoosterForMove(TileInternal& tile);
    void Land(Tile& tile);
    void EndSequence(double lastPictures); // seconds that they take

    Match3Game& game;
    RoutineHandle routine;
    bool hasEnded = false;            // its last pictures may still follow
    std::vector<int> boostersToSpawn; // the radii of those that moves have become, and that still fly
};

}
