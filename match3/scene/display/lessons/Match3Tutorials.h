#pragma once

#include "kit/tutorials/TutorialLayer.h"
#include "match3/model/TileInternal.h"
#include "platform/Busy.h"
#include "platform/Signal.h"
#include "platform/Tween.h"

#include <functional>
#include <optional>

namespace ORVO::Match3 {

class Block;
class Match3Game;
class PowerUpTutorial;
class Tile;
struct ScoreMove;

// Teaches the player inside a level: dims the screen but for what matters, speaks in a bubble, and lets only
// the shown move through. There is one step at a time. It ends by a click anywhere, or by its move.
//
// The scene tells what happens. What is worth explaining then waits until the board has come to rest and the
// player has both hands free. Nothing of this may ever keep a player from going on: a step that doesn't fit
// the board is left out, and a level that ends takes all of them along.
class Match3Tutorials : public TutorialLayer {
public:
    static Ref<Match3Tutorials> Instance;
    static Match3Tutorials& Build(SceneObject& canvas);

    Ref<SpriteMask> PowerUpCounterMask, PowerUpFreeBannerMask, GoalsMask;
    Ref<Match3::PowerUpTutorial> PowerUpTutorial; // says what the selected tool does

    // A bubble's place on a screen of that size, from the middle of the upper edge: along that edge of a wide
    // one or along the lower one, and the board makes room (see `BoardCamera`).
    static Vec2 BesideBoard(Vec2 screen, Vec2 wanted);

    bool ShowingTutorial() const; // or its last one is still fading
    // Does what is asked for, in place of a person. False when nothing is.
    bool PlayAlong();

    void ListenTo(Match3Game& board); // for what any level may bring
    void OnLevelStart();              // the player has got the board
    void AfterLevelTutorials();       // what the shuffle button has to say
    Signal<> NothingLeftToTeach;      // at the level's start: now others may speak, once
    void OnValidMove();               // also when a tool has been used
    void FireFlyChargeTutorial();     // the colour bar has got something, or is full

    // --- Tools ---
    void ShearsOverlay(); // while one is selected: dims all but it and the board
    bool AnimatingPowerUpSelection() const { return selecting.Running(); }
    void OnPowerUpUsed(int powerup, TileInternal& tile);

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    Vec2 BesideBoard(float y, float x = 0); // for the words that come now
    void OnReshaped();
    // Where a bubble about a tile of that row doesn't cover it.
    Vec2 GetTutorialPositionForRandomTile(int row) { return BesideBoard(row >= 5 ? -800 : -200); }
    // --- What is shown ---
    void ClearMaskTexture();
    void AddTileToOverlay(const Tile& tile);
    void AddCircleToOverlay(const UiRect& around, float margin);
    void AddGoalsToOverlay();
    void AddPowerUpButtonMaskToOverlay(int powerup, bool isFree);
    void ShowTutorialOverlay();
    void ShowHand(const TileInternal& from, const TileInternal& to);
    void LockTilesBut(const TileList& open);
    void HideHandAndArrowHint();
    void HideOverlayAndDialog();
    void OnTutorialClosed();

    // --- Steps ---
    void BeginClickStep(const char* name, const std::string& term, Vec2 position, float notBefore = 0);
    void ShowHintTutorial(const ScoreMove& hint, const std::string& term, Vec2 position);
    void EndStep();
    void FinishStep(); // and goes on with what follows
    void Abandon();    // the level has ended

    // --- Those that come with the level ---
    void ShowLevelStep();
    void ShowForcedMove();
    void NextLevelStep();
    Routine ShowLevelStepSoon();
    Routine EndLevelTutorial();

    // --- Those that all levels share ---
    struct Lesson {
        const char* Tag;            // of what is learned once; "" comes again
        std::function<void()> Show; // unless the board has no place for it
    };
    void Await(Lesson lesson);        // until the board has come to rest
    void Teach(const Lesson& lesson); // at once, or another time
    void TeachWhatWaits();
    void Give(const Lesson& lesson);
    bool Teaches() const;               // something, or will in a moment
    bool IsListening() const;           // the player
    bool ExplainsNow(int lesson) const; // by `GameValues::LessonLevels`
    bool IsReminderDue() const;
    void WatchSweets();
    void ShowForgottenSweet();
    void ExplainGoals();
    Routine GoalsTutorial();
    void MovesTutorial();
    void ShowInvalidMove(const Tile& from, const Tile& to);
    void ShowBooster(const TileInternal& tile);
    void ShowFireFly(const TileInternal& tile);
    void ShowCrackedRocks();

    // --- Tools that are new ---
    void TeachPowerUp(int powerup);
    void TeachUseOfPowerUp();
    void EndPowerUpLesson();

    Vec2 wordsAt;                           // in a window as they are written for
    std::vector<Ref<SpriteMask>> tileMasks; // a pool
    std::vector<Ref<Tile>> lockedTiles;
    Sequence handAnimation, closing, selecting;
    bool firstStep = true;
    BusyCounter::Guard showingTutorial; // from the first dimming to the end of the last fading

    enum class Step { None, Click, Move } step = Step::None; // what ends the one that shows
    std::string stepName;
    std::function<void()> learned; // what the player knows when the step has been answered
    bool isLevelStep = false;
    BusyCounter::Guard clickWait, readyWait;
    bool pressed = false;          // since the step waits for a click
    float clickNotBefore = 0;      // seconds
    double nextDeed = 0;           // of the game that plays itself
    std::optional<Lesson> awaited; // what comes meanwhile is explained another time

    BusyCounter::Guard levelTutorialActive;
    int levelStep = 0;
    std::vector<std::string> answered; // words of steps that go on from each other: learned together
    bool goalsExplained = false;
    int movesBesideSweets = 0; // in a row
    int autoMatchChance = 0; // of the level; refills make no lines by themselves meanwhile
    int taughtPowerUp = -1;
    bool showingPowerTutorial = false; // from the button to the end of its first use
};

}
