#pragma once

#include "match3/model/ScoreMove.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/play/Level.h"
#include "player/events/LiveOpsEvents.h"

#include <atomic>
#include <functional>
#include <memory>
#include <vector>

namespace ORVO {

class Camera;
struct CatalogItem;

}

namespace ORVO::Match3 {

class Match3TileGrid;
class Match3UI;
class Match3WeatherControl;
class MoveSwapEffect;
struct PreviousGridState;

enum class Match3GameState {
    Loading,
    Intro, // the goals are shown, and the boosters that the player has chosen come to the board
    Ready, // for the next move
    Moving,
    Lost,
    EndGameSequenceColorBooster, // the level is won: what is left on the board goes off
    EndGameSequenceBooster,
    UsingPowerup,
};

// Boosters that still have to be put on the board: at the start, or when there is a place for them.
struct LevelStartBoosters {
    std::vector<int> BoostersToSpawn; // their radii
    int ColorBoostersToSpawn = 0;

    bool HasAnythingToSpawn() const { return !BoostersToSpawn.empty() || ColorBoostersToSpawn > 0; }
};

// Runs a level, from its loading to its end. The rules decide what happens on the board and tell their
// views at once; what they show takes time, and this waits for it. Every frame it moves what falls, and
// whenever the board has come to rest it looks for lines, shuffles a board without moves, lets the water
// and the animals have their turn, and gives the board back to the player.
//
// Whoever shows something that this has to wait for holds one of its counters meanwhile.
class Match3Game : public BoardHost {
public:
    static Ref<Match3Game> Instance;

    // --- The scene ---
    Ref<Camera> MainCamera;
    Ref<SceneObject> SelectionIndicator; // on the tile that was tapped
    Ref<Match3::MoveSwapEffect> MoveSwapEffect;
    Ref<Match3TileGrid> TileGrid;
    Ref<Match3WeatherControl> WeatherControl;
    Ref<Match3::Match3UI> Match3UI;

    // --- The level ---
    std::unique_ptr<Match3::Level> Level; // none until it has been loaded
    int CurrentLevel = 1;                 // its number; 1 for a level from the editor
    bool IsTestLevel = false;             // from the editor: nothing of it counts for the player
    Match3::Match3GameState Match3GameState = Match3GameState::Loading;
    Match3::GridState GridState = GridState::Matching;
    bool Started = false;         // and has made a move
    bool Failed = false;          // no moves left, and none bought
    bool CannotShuffle = false;   // there is no move, and no way to make one
    bool CollectingCoins = false; // the level is won, and boosters pay coins

    bool HasBoard() const override { return Level != nullptr; }
    LevelInternal& Board() const override { return *Level->LevelInternal; }
    bool AllGoalsCompleted() const { return Level && Board().Attempt->AllGoalsCompleted; }

    void LoadLevel(const LevelView& levelView);
    void AfterStartBanner(); // the banner with the goals has gone
    void StartLevelForPlayer();
    // Puts boosters on the board as soon as there is room; extra moves bring some.
    void SpawnBoosters(LevelStartBoosters boosters);
    void SpawnBoostersAfterTutorial();
    // One more colour booster has been earned, and flies in when it can.
    void AddSpawnFireFlies();
    int QueuedFireFlies() const { return spawnFireFlies; }

    void StartLevel(); // with the first move
    void WinLevel();
    void LoseLevel();
    void ContinueLevel(); // extra moves have been bought
    void EndLevel();      // won, lost, or the player leaves
    // Counts the level for the player and reports it. A won one is finished when its last screens show.
    void FinishLevel(bool quit);
    void LeaveScene();
    // What the finished level has reached in the events, by event: for the badges at its end.
    OrderedMap<int, EventRewardTier> EventRewardTiers;
    RoutineHandle EndSequenceRoutine; // the player may skip it

    // The back key does nothing until the player gets the board, and from the last goal to the last screen.
    BusyCounter::Guard BackKeyLock;

    // --- What the player does ---
    bool CanHaveInput() const;
    void SelectTile(TileInternal& tile) override;
    void ResetSelectedTile();
    bool TakesSwipes() const override { return SelectedPowerup != 0 && SelectedPowerup != 1; }
    void TryMoveTileInDirection(TileInternal& tile, Point direction) override;
    void ReleaseOver(TileInternal& tile) override { UsePowerIfSelected(tile, selectedTile); }
    void ReleaseBesideBoard() override;

    int SelectedPowerup = -1; // 0 shears, 1 rake, 2 glove; -1: none
    bool FreePowerUp = false; // the next use costs nothing
    void SelectPowerUp(int powerup);
    bool UsePowerIfSelected(TileInternal& tile, TileInternal* tileFrom); // says whether it was used
    bool ShouldShowShearsHint() const;                                   // one more cut would win the level

    // The shuffle that its button sells now; none when there is no such item.
    const CatalogItem* GetShuffleCatalogItem() const;
    void UseShuffleCatalogItem();
    void UndoMovePowerUp(const std::shared_ptr<PreviousGridState>& previousGridState);

    // --- Hints ---
    std::vector<ScoreMove> PossibleMatches;
    void FindPossibleMatches();
    void SetActiveHint(const ScoreMove* hint);
    void DeactivateActiveHint(bool reCalculatePossibleMatches);
    const ScoreMove* ActiveHint() const { return activeHint.get(); }

    // --- For the moves and the views ---
    float TimeSinceLastMove = 0;
    bool Shuffled = false; // since the last matches
    void UpdateGrid() override;
    void LookForMatches() override;
    void SettleAgain() override;
    void OnBlockGone(Block& block) override;
    void BeginTurn(); // after a move of the player everything may move once more
    void RankPlayerMove(const TileInternal& to, const TileInternal& from);

    // The rules speak to the scene.
    VisualBlock* CreateBlock(const BlockInternal& block) override;
    VisualBlock* CreateBlockFromMysteryBag(const BlockInternal& block) override;
    void SetDroppingItems(DroppedItems items) override;
    bool HasJustDropped(const TileInternal& tile) const override;
    void SetPossibleMatches(std::vector<ScoreMove> moves) override;
    int KeysBeingDestroyed() const override { return FlyingKeys.Count(); }
    int MovesLeft() const override;
    void AddMoves(int moves) override;
    void AddColorBoosterPoints(VisualBlock& booster, int points) override;
    void CountColorBoosterTriggered() override;
    void CountBlockerSpawned() override;
    void OnGoalCollected(Goal& goal, VisualBlock* block) override;
    void OnGoalIncreased(Goal& goal) override;
    void MoveButterfly(VisualTile& from, VisualTile& to) override;

    Match3Game();
    ~Match3Game() override;

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override;

private:
    // The frame
    void SetTargetFrameRate();
    bool IsIdle(bool unableToSpawn) const;
    bool SpawnWhatIsDue(bool& unableToSpawn); // true: something has begun, and the rest can wait
    bool MoveItems();                         // true: everything that moves is stuck
    void Settle(bool unableToSpawn);
    void EndTurn();
    void ShowHintIfDue();
    void EndLevelIfDue();

    // Loading
    Routine CheckConnections();
    void ShowIntro();
    void CenterCamera();
    Routine SpawnLevelStartBoosters();
    Routine PlaceBoosters(LevelStartBoosters boosters);
    Routine PlaceBoostersStillDue();
    void OnLoadingFailed(const std::string& reason);

    // Reports
    void SendLevelStartToPlayFab();
    void SendLevelQuitToPlayFab();
    void SendLevelFinishToPlayFab(bool quit);

    // Taps and tools
    bool IsValidUse(const TileInternal& tile, const TileInternal* tileFrom) const;
    void ClearHighlights();
    void DestroyAllGridObjects();

    // Auto-play and ranking: on a thread of their own, or at once when nobody watches.
    using RankingResult = std::function<void()>;
    void Rank(std::function<RankingResult(const std::atomic<bool>& stop)> work);
    void CalculateAutoMove();
    void PlayAutoMove();

    bool bannerHasGone = false;
    float readyStateTime = 0;
    float timeWaitingForRetryDialog = 0;
    int spawnFireFlies = 0;
    bool executedMove = true, movedButterflies = true, movedBunnies = true; // in this turn
    bool hasUnlimitedLivesOnStart = false;
    LevelStartBoosters levelStartBoostersStillNeedToSpawn;
    bool placingBoostersStillDue = false;
    std::optional<PlayerEvent> spawningStackerEvent; // its boosters are still to come
    TileInternal* selectedTile = nullptr;
    std::vector<Ref<Tile>> highlightedTiles; // that the glove could swap
    std::unique_ptr<ScoreMove> activeHint;
    std::vector<Ref<Block>> hintedBlocks;                      // that it makes wiggle
    int shufflesBought = 0;                                    // each makes the next one dearer
    std::shared_ptr<const std::vector<ScoreMove>> rankedMoves; // of the board as it is, the best first
    std::vector<std::shared_ptr<LevelInternal>> earlierBoards; // undone: effects may still point there
    DroppedItems moving;                                       // of this frame
};

}
