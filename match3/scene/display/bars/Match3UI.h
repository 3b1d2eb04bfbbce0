#pragma once

#include "match3/model/LevelView.h"
#include "platform/SceneObject.h"

#include <functional>

namespace ORVO {

class FloaterBase;
class FloaterManager;
class Image;
class LeaderboardScoreEffect;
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
class ReshuffleDialog;
class ShuffleSkillButton;
class StartLevelUI;
class TableCloth;
struct Level;

// The interface over the board while a level runs: it holds all of its panels and dialogs, and shows what it
// hears of the level (see BoardListener.h). It decides nothing: buttons call the level, which never waits for
// what is shown unless that holds one of its counters.
class Match3UI : public Component {
public:
    static Ref<Match3UI> Instance;
    // Below the scene's canvas.
    static Match3UI& Build(SceneObject& canvas);

    // --- What it holds ---
    Ref<Match3GUIBar> GUIBar;
    Ref<UiRect> SkillsBar; // the tools, and the button that shuffles
    static constexpr float BarsLeaveBy = 500; // to the side, from beyond a notch, too
    Ref<Match3::PowerUpsGUI> PowerUpsGUI;
    Ref<Match3::ShuffleSkillButton> ShuffleSkillButton;
    Ref<Match3::MenuButtons> MenuButtons;
    Ref<SceneObject> SkipEndSequenceButton;
    Ref<Image> BackgroundFadeIn; // behind the last screens
    Ref<Match3::LevelStartDialog> LevelStartDialog;
    Ref<GoalsCompleteDialog> AllGoalsCompleteDialog;
    Ref<Match3::ReshuffleDialog> ReshuffleDialog;
    Ref<Match3::OutOfMovesDialog> OutOfMovesDialog;
    Ref<Match3::LeavingAlreadyDialog> LeavingAlreadyDialog;
    Ref<Match3::DontGiveUpNowDialog> DontGiveUpNowDialog;
    Ref<StartLevelUI> RetryLevelDialog;
    Ref<SceneObject> NoLivesBanner; // in its place after the last life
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
    Ref<LeaderboardScoreEffect> LeaderboardScore;

    void DressForLevel(const Level& level); // the bars look like its difficulty and its events
    void SetGoals(const Level& level);
    void SetShuffleButton(const CatalogItem* item); // what it sells now; none: there is no such button
    void ShowShuffleTutorial(std::function<void()> finished);

    // --- What flies ---
    // A goal has got one more; its view is still where it was hit. None: nothing flies.
    void OnGoalCollected(Goal& goal, Block* block);
    void OnGoalIncreased(Goal& goal);
    void FoundHiddenObject();                   // its picture has arrived
    void FlySparks(Block& booster, int sparks); // charge for the colour bar
    void OnChargeChanged(bool wasFull);
    // A picture of the block flies there, and calls `FloaterTargetReached` when it lands.
    void FlyToLawnMower(LawnMower& lawnMower, Block& block);
    void FlyToTableCloth(TableCloth& tableCloth, Block& block);
    void SpawnBoosterCoin(Vec3 from, int value);

    // --- It ends ---
    void OfferMoves();      // none are left
    void AskToLeave();      // the back key, when nothing else is open
    void OnLevelWon();      // menu and tools leave, and so does all that could lead out of the level
    void GoalsToCoins();    // the goals make room for the coins that the boosters earn
    void OnLevelEndSequenceEnd();
    void OnLevelGained();
    void ShowLevelEndScreen();

private:
    void OnCoinFloaterReached();
    // As a picture of itself, or as an icon.
    void FlyBlock(FloaterManager& pool, Block& block, const Sprite* icon, const SceneObject& target,
                  std::function<void(FloaterBase&)> landed);

    bool piggyBankShows = false;
};

}
