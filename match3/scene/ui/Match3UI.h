#pragma once

#include "match3/model/LevelView.h"
#include "platform/SceneObject.h"

namespace ORVO {

struct CatalogItem;

}

namespace ORVO::Match3 {

class Block;
class Booster;
class ColorBooster;
class LawnMower;
class TableCloth;
struct Level;

// The interface over the board while a level runs: it holds all of its panels and dialogs. The scene tells
// it what has happened, asks it where on the screen things are that fly there, and never waits for it
// unless a comment says so. It decides nothing about the level: buttons call `Match3Game`.
class Match3UI : public Component {
public:
    // Below the scene's canvas.
    static Match3UI& Build(SceneObject& canvas);

    // --- A level begins ---
    void SetGoals(Level& level, bool updateOnly);   // `updateOnly`: the board has been put back by an undo
    void SetShuffleButton(const CatalogItem* item); // what it sells now; none: there is no such button
    // With the goals. When it has gone it calls `Match3Game::AfterStartBanner`, which everything waits for.
    void ShowLevelStartBanner();

    // --- It is played ---
    // A goal has got one more; its view is still where it was hit. None: nothing flies.
    void OnGoalCollected(Goal& goal, Block* block);
    void OnGoalIncreased(Goal& goal);
    // What the board has gained flies to its counter; the display catches up when it is there.
    void AddColorBoosterPoints(Block& booster, int points);
    void OnColorBoosterSpawned(); // it has left the colour bar
    void UpdateColorBoosterBar();
    void PunchMoveAmount();
    void ShowMovesFloater(int moves);
    // A picture of the block flies there, and calls `FloaterTargetReached` when it lands.
    void FlyToLawnMower(LawnMower& lawnMower, Block& block);
    void FlyToTableCloth(TableCloth& tableCloth, Block& block);
    void FoundHiddenObject(); // its picture has arrived
    // Words over boosters that go off; not while they pay coins.
    void ShowBoosterFloater(Booster& booster);
    void ShowDoubleColorBoosterFloater(Vec3 place);

    // Where the board's things fly to and come from, in the world.
    Vec3 MovesPosition() const;
    Vec3 ColorBoosterBugPosition() const;
    const SceneObject* HiddenObjectGoal() const; // none when the level has no such goal

    // --- Tools ---
    void CloseMenuButtons(); // the player has gone on playing
    void OnPowerUpUsed();    // the buttons come to rest
    void ShowShearsHint(bool show);

    // --- It ends ---
    void OnLevelWon();           // menu and tools leave, and so does the question whether to leave
    void OpenOutOfMovesDialog(); // ends in `Match3Game::ContinueLevel` or `EndLevel`
    void OpenRetryLevelDialog(); // lost, with lives left: plays again, or leaves the scene
    void OpenBoosterTipDialog(); // the same, with a suggestion
    void ShowAllGoalsComplete(); // the banner
    void GoalsToCoins();         // the goals make room for the coins that the boosters earn
    void ShowSkipEndSequenceButton();
    void SpawnBoosterCoin(Vec3 from, int value); // coins fly to their counter, and count
    void OnLevelEndSequenceEnd(); // the last screens; they call `Match3Game::FinishLevel(false)`
};

}
