#pragma once

#include "match3/model/LevelView.h"
#include "platform/SceneObject.h"

#include <functional>

namespace ORVO {

class FloaterBase;
class FloaterManager;
class Image;
class LiveOpsEventsBadgesPanel;
class UiRect;
struct CatalogItem;
struct Sprite;

}

namespace ORVO::Match3 {

class Block;
class Booster;
class BoosterTipDialog;
class BoosterUnlockedDialog;
class BoosterWordFloaters;
class ColorBooster;
class DontGiveUpNowDialog;
class GoalsCompleteDialog;
class LawnMower;
class LeavingAlreadyDialog;
class LevelEndDialog;
class LevelStartDialog;
class Match3GUIBar;
class MenuButtons;
class OutOfMovesDialog;
class PowerUpsGUI;
class ShuffleSkillButton;
class StartLevelUI;
class TableCloth;
struct Level;

// The interface over the board while a level runs: it holds all of its panels and dialogs. The scene tells
// it what has happened, asks it where on the screen things are that fly there, and never waits for it
// unless a comment says so. It decides nothing about the level: buttons call `Match3Game`.
class Match3UI : public Component {
public:
    // Below the scene's canvas.
    static Match3UI& Build(SceneObject& canvas);

    // --- What it holds ---
    Ref<Match3GUIBar> GUIBar;
    Ref<UiRect> SkillsBar; // the tools, and the button that shuffles
    Ref<Match3::PowerUpsGUI> PowerUpsGUI;
    Ref<Match3::ShuffleSkillButton> ShuffleSkillButton;
    Ref<Match3::MenuButtons> MenuButtons;
    Ref<SceneObject> SkipEndSequenceButton;
    Ref<Image> BackgroundFadeIn; // behind the last screens
    Ref<Match3::LevelStartDialog> LevelStartDialog;
    Ref<GoalsCompleteDialog> AllGoalsCompleteDialog;
    Ref<Match3::OutOfMovesDialog> OutOfMovesDialog;
    Ref<Match3::LeavingAlreadyDialog> LeavingAlreadyDialog;
    Ref<Match3::DontGiveUpNowDialog> DontGiveUpNowDialog;
    Ref<StartLevelUI> RetryLevelDialog;
    Ref<Match3::BoosterTipDialog> BoosterTipDialog;
    Ref<Match3::LevelEndDialog> LevelEndDialog;
    Ref<BoosterUnlockedDialog> BoosterUnlockDialog;
    Ref<ORVO::LiveOpsEventsBadgesPanel> LiveOpsEventsBadgesPanel;
    // Shows before the level won dialog what the piggy bank has got. Says whether it does; then it calls
    // `ShowLevelEndScreen` when it has ended.
    std::function<bool()> OpenPiggyBankIfNeeded;
    // Pools of what flies. Coins and charge go to their counters, the others carry blocks.
    Ref<FloaterManager> GoalFloaterManager, ColorBoosterFloaterManager, CoinFloaterManager,
        LawnMowerFloaterManager, TableClothFloaterManager;
    Ref<BoosterWordFloaters> WordFloaters;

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

    // On the board.
    Vec3 MovesPosition() const;

    // --- Tools ---
    void CloseMenuButtons(); // the player has gone on playing
    void OnPowerUpUsed();    // the buttons come to rest
    void ShowShearsHint(bool show);
    // Teaches the first shuffle, unless something else is taught just now.
    void ShowShuffleTutorial(std::function<void()> finished);

    // --- It ends ---
    void AskToLeave();           // the back key, when nothing else is open
    void OnLevelWon();           // menu and tools leave, and so does the question whether to leave
    void OpenOutOfMovesDialog(); // ends in `Match3Game::ContinueLevel` or `EndLevel`
    void OpenRetryLevelDialog(); // lost, with lives left: plays again, or leaves the scene
    void OpenBoosterTipDialog(); // the same, with a suggestion
    void ShowAllGoalsComplete(); // the banner
    void GoalsToCoins();         // the goals make room for the coins that the boosters earn
    void ShowSkipEndSequenceButton();
    void SkipEndSequence();                      // the player has seen enough, and is paid all the same
    void SpawnBoosterCoin(Vec3 from, int value); // coins fly to their counter, and count
    void OnLevelEndSequenceEnd(); // the last screens; they call `Match3Game::FinishLevel(false)`
    void ShowLevelEndScreen();

private:
    void OnChargeArrived(int points);
    void OnCoinFloaterReached(int value);
    // As a picture of itself, or as an icon.
    void FlyBlock(FloaterManager& pool, Block& block, const Sprite* icon, const SceneObject& target,
                  std::function<void(FloaterBase&)> landed);

    bool skippedEndSequence = false;
};

}
