#pragma once

#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/play/Level.h"

#include <memory>
#include <optional>

namespace ORVO {

class Camera;

}

namespace ORVO::Match3 {

class LevelVisit;
class Match3TileGrid;
class Match3WeatherControl;
class MoveAdvice;
class MoveSwapEffect;
class StartBoosters;
class Tools;
class Turn;

// Runs a level's board. The rules decide what happens on it and tell their views at once; what they show
// takes time, and this waits for it: every frame it moves what falls, and when that has come to rest, the
// turn goes on.
//
// Whoever shows something that this has to wait for holds one of its counters meanwhile.
class Match3Game : public BoardHost {
public:
    static Ref<Match3Game> Instance;

    Match3Game();
    ~Match3Game() override;

    // --- What else belongs to a level ---
    const std::unique_ptr<LevelVisit> Visit; // its beginning, and how it ends
    const std::unique_ptr<Match3::Turn> Turn;
    const std::unique_ptr<StartBoosters> Boosters;
    const std::unique_ptr<Match3::Tools> Tools;
    const std::unique_ptr<MoveAdvice> Advice;

    // --- The scene ---
    Ref<Camera> MainCamera;
    Ref<SceneObject> SelectionIndicator; // on the tile that was tapped
    Ref<Match3::MoveSwapEffect> MoveSwapEffect;
    Ref<Match3TileGrid> TileGrid;
    Ref<Match3WeatherControl> WeatherControl;

    // --- The board ---
    std::unique_ptr<Match3::Level> Level; // none until it has been loaded
    float TimeSinceLastMove = 0;
    bool CollectingCoins = false;      // the level is won, and boosters pay coins
    BusyCounter Shuffling{"Shuffles"}; // the pieces are in the air: nothing falls, and nothing else comes

    void ShowBoard(std::shared_ptr<LevelInternal> board);
    bool HasBoard() const override { return Level != nullptr; }
    LevelInternal& Board() const override { return *Level->LevelInternal; }
    int MovesLeft() const override;
    bool AllGoalsCompleted() const { return Level && Board().Attempt->AllGoalsCompleted; }
    bool IsMoving() const; // the turn waits for it
    bool IsAtWork() const; // something goes on by itself, also when the player may move already
    void UpdateGrid() override;
    void LookForMatches() override;
    void SettleAgain() override;

    // --- Colour boosters for charge ---
    void OnSparkLanded();     // a spark of charge has come to the colour bar, and counts from now on
    void AddSpawnFireFlies(); // one more has been earned, and flies in when it can
    int QueuedFireFlies() const { return spawnFireFlies; }

    // --- Lessons ---
    BusyCounter Lessons{"Lessons"}; // something is explained, and nothing new begins meanwhile
    struct Move {
        const TileInternal *From, *To;
    };
    std::optional<Move> OnlyMove; // that a lesson leaves the player
    bool Allows(const TileInternal& from, const TileInternal& to) const;

    // --- Touches ---
    bool CanHaveInput() const;
    void ResetSelectedTile();
    void SelectTile(TileInternal& tile) override;
    bool TakesSwipes() const override;
    void TryMoveTileInDirection(TileInternal& tile, Point direction) override;
    void ReleaseOver(TileInternal& tile) override;
    void ReleaseBesideBoard() override;

    // --- For those who show it ---
    Signal<> MoveTried, MoveMade; // a tool that was used counts as made, too
    Signal<Tile&, Tile&> MoveRefused;
    Signal<> TurnEnded;                  // the next move can be made
    Signal<Goal&, Block*> GoalCollected; // one more; its view is still where it was hit, or there is none
    Signal<Goal&> GoalIncreased;         // more is needed
    Signal<Block&, int> SparksEarned;    // so many fly to the colour bar: see `OnSparkLanded`
    Signal<bool> ChargeChanged;          // true: the bar was full
    Signal<bool> NoMoveLeft;             // the board is shuffled, or lost; false: that is over
    BusyCounter AnnouncingShuffle{"Shuffle banner"}; // the pieces wait until it can be read

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;

private:
    // The frame
    void SetTargetFrameRate();
    bool SpawnWhatIsDue(bool& unableToSpawn); // true: something has begun, and the rest can wait
    bool MoveItems();                         // true: everything that moves is stuck
    void EndLevelIfDue();

    // The rules and the pieces speak to the scene.
    void OnBlockGone(Block& block) override;
    VisualBlock* CreateBlock(const BlockInternal& block) override;
    VisualBlock* CreateBlockFromMysteryBag(const BlockInternal& block) override;
    void SetDroppingItems(DroppedItems items) override;
    bool HasJustDropped(const TileInternal& tile) const override;
    void SetPossibleMatches(std::vector<ScoreMove> moves) override;
    int KeysBeingDestroyed() const override { return FlyingKeys.Count(); }
    void AddMoves(int moves) override;
    void AddColorBoosterPoints(VisualBlock& booster, int points) override;
    void CountColorBoosterTriggered() override;
    void CountBlockerSpawned() override;
    void OnGoalCollected(Goal& goal, VisualBlock* block) override;
    void OnGoalIncreased(Goal& goal) override;
    void MoveButterfly(VisualTile& from, VisualTile& to) override;

    float readyStateTime = 0;
    float timeWaitingForRetryDialog = 0;
    bool saidNoMove = false;
    int spawnFireFlies = 0;
    TileInternal* selectedTile = nullptr;
    DroppedItems moving; // of this frame
};

// The level that is being played.
inline Match3Game& Game() { return *Match3Game::Instance; }

}
