#pragma once

#include "base/Random.h"
#include "platform/Busy.h"
#include "platform/Routine.h"
#include "platform/Signal.h"
#include "player/events/LiveOpsEvents.h"

#include <functional>
#include <memory>
#include <string>

namespace ORVO::Calls {

struct LevelPlayed;

}

namespace ORVO::Match3 {

class EndGameSequenceService;
class Match3Game;
struct LevelView;

// A visit to a level, from the loading of its board to the way back to the world: when a try begins to count,
// whether it is won or lost, and what it has brought.
class LevelVisit {
public:
    explicit LevelVisit(Match3Game& game);
    ~LevelVisit();

    static SharedRandom Random; // behind everything that the rules leave to chance

    int CurrentLevel = 1;     // its number; 1 for a level from the editor
    bool IsTestLevel = false; // from the editor: nothing of it counts for the player
    bool Started = false;     // the player has made a move
    // Whether it is about to be left without a win. The dialogs on the way show that, and report a press.
    enum {
        PlaysOn,
        Offered, // no moves are left, and some can be bought
        GivenUp, // or there is no move to be made: nothing is for sale any more
    } Leaving = PlaysOn;
    const std::unique_ptr<EndGameSequenceService> EndGameSequence;
    int LivesLost = 0;                                      // by its end, until the player has seen it
    static constexpr const char* LifeLostTag = "life_lost"; // of who has lost one
    // What the finished level has reached in the events, by event: for the badges at its end.
    OrderedMap<int, EventRewardTier> EventRewardTiers;

    // Held until the player gets the board, and from the last goal to the last screen.
    BusyCounter::Guard BackKeyLock;

    // --- It begins ---
    void FetchLevel();
    void LoadLevel(const LevelView& levelView);
    BusyCounter ShowingGoals{"Goals"}; // the player reads them; everything else waits
    void StartLevelForPlayer();
    void StartLevel(); // with the first move: until then the player can leave for nothing

    // --- It ends ---
    void AwaitWin(); // the goals are met, and something still flies to its tile
    void WinLevel();
    void LoseLevel();
    void ContinueLevel(); // extra moves have been bought
    void GiveUp();        // it ends in a moment
    void EndLevel();      // won, lost, or the player leaves
    void LeaveScene();
    void StopTest();                // at once: nothing of it counts
    std::function<void()> LeavesTo; // in place of the world, for a look at the end alone

    // --- For those who show it ---
    Signal<> Loaded;     // the goals can be shown
    Signal<> Begun;      // the board is the player's
    Signal<> Won;        // nothing can take that away
    Signal<> OutOfMoves; // some can be bought; else the level has to be ended
    Signal<> WasGivenUp;
    Signal<bool> Lost;     // true: a booster may help in the next try
    Signal<> LastLifeLost; // there is no next try
    Signal<> BeforeGains;  // what a won level has brought is about to be booked
    Signal<> Gained;

private:
    Routine CheckConnections();
    void OnLoadingFailed(const std::string& reason);
    Routine PlayIntro();
    Calls::LevelPlayed Report(bool quit) const;
    void RememberWin();
    void EndLostLevel();
    void FinishLevel(bool quit);

    Match3Game& game;
    bool isWinKept = false;
    bool startsOver = false; // the profile has gone, and the board stands for a last frame
};

}
