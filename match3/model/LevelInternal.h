#pragma once

#include "base/OrderedMap.h"
#include "base/Random.h"
#include "match3/model/Grid.h"
#include "match3/model/LevelView.h"

#include <atomic>
#include <memory>
#include <string>
#include <vector>

namespace ORVO::Match3 {

class VisualGame;

// One try at a level: what its board shares with the copies on which moves are tried out, also on
// other threads.
struct LevelAttempt {
    explicit LevelAttempt(SharedRandom& random) : Random(random) {}

    SharedRandom& Random;
    bool HasColorBar = true;     // that fills up to a firefly
    bool ColorsOnlyHelp = false; // new pieces help who is behind, and hold nobody up
    std::atomic<bool> AllGoalsCompleted = false;
    std::atomic<int> AutoMatches = 0; // blocks that came in a colour to make a match
};

// What a level keeps from its first to its last move.
struct LevelSettings {
    std::string Id;
    int Version = 0;
    Point LevelDimensions;
    int AmountOfMovesStart = 0;
    int RandomSeed = 0;
    bool Spicy = false;
    LevelDifficulty Difficulty = LevelDifficulty::Normal;

    int MaxConcurrentFallingItems = 0;
    int MaxConcurrentButterflies = 0;
    int MaxConcurrentFireworks = 0;
    int MaxConcurrentMysteryBags = 0;
    int MaxConcurrentKeys = 0;
    std::vector<MysteryBagSetting> MysteryBagSettings;
    std::vector<BlockColor> BoomBoxColors;
    OrderedMap<BlockColor, float> Probabilities;
    int ChestnutLayers = 0;
    OrderedMap<int, int> ChestnutProbabilities; // layers of a new chestnut → weight
    int ColorBoosterNeeded = 0;

    OrderedMap<Point, Point> WormHolesByEntry; // → exit
    OrderedMap<Point, Point> WormHolesByExit;  // → entry
    std::vector<std::vector<Point>> Streams;   // each in the direction in which it flows
    std::vector<Point> NonStartBoosterTiles;
    std::vector<int> Exits, Growers; // the numbers of their cells
    int TotalHiddenObjectTiles = 0;
    int TotalGardenHoseTiles = 0;

    // By the number of a cell: the cells above it, nearest first, on through wormholes.
    std::vector<std::vector<short>> AboveTileLocations;
};

struct Match3TutorialMatch {
    TileInternal* From = nullptr;
    TileInternal* To = nullptr;
};

struct Match3TutorialStep {
    std::string Name;
    std::string TextKey;
    Point Location;
    TileList Tiles; // with a gap where the board has a hole
    std::optional<Match3TutorialMatch> Match;
};

struct Match3Tutorial {
    std::vector<Match3TutorialStep> Steps;
};

// Records that keep their place in memory until all of them go.
template<class T> class Slab {
public:
    void Reserve(int count) { chunks.emplace_back().reserve(count); }
    template<class... Values> T* New(Values&&... values) {
        if (chunks.empty() || chunks.back().size() == chunks.back().capacity())
            Reserve(32);
        return &chunks.back().emplace_back(std::forward<Values>(values)...);
    }

private:
    std::vector<std::vector<T>> chunks;
};

// A step on somebody's way.
struct Arrival {
    const Motion* Who = nullptr;
    int Step = 0;
};

// The board of a level as the rules know it. Whoever keeps hold of one of its tiles or blocks for
// longer than a call keeps the level too.
class LevelInternal : public std::enable_shared_from_this<LevelInternal> {
public:
    LevelInternal(std::shared_ptr<const LevelSettings> settings, Match3::PlayType playType,
                  std::shared_ptr<LevelAttempt> attempt, Match3::Grid grid)
        : Settings(std::move(settings)), PlayType(playType), Attempt(std::move(attempt)),
          Grid(std::move(grid)) {}
    LevelInternal(const LevelInternal&) = delete;
    LevelInternal& operator=(const LevelInternal&) = delete;

    const std::shared_ptr<const LevelSettings> Settings;
    const Match3::PlayType PlayType;
    const std::shared_ptr<LevelAttempt> Attempt;
    VisualGame* Game = nullptr; // only on the board that the player sees

    Match3::Grid Grid;
    int AmountOfMoves = 0;
    int AutoMatchChance = 0; // per cent; tutorials hold it at 0
    int ColorBoosterPointsCollected = 0;
    int LastMoveBoosterExplosion = 0; // the moves that were left at that time
    std::vector<Goal> Goals;
    std::optional<Match3Tutorial> Tutorial;

    std::vector<TileList> HiddenObjects; // the tiles of each that is still covered
    std::vector<Point> PossibleHiddenObjectTiles;
    std::vector<Point> DefinitiveHiddenObjectLocations;

    std::vector<BlockInternal*> LawnMowers;
    std::vector<TableClothInternal*> TableCloths;
    std::vector<Point> Locks;

    // How many falling objects, keys, mystery bags and fireworks may still enter in this move, and
    // how many are left of them when the running drop has ended.
    OrderedMap<BlockType, int> SpawnableObjectsInTurn;
    OrderedMap<BlockType, int> PotentialSpawnableObjectsInTurn;

    // On the visible board: all steps of the running drop, in the order in which they were planned.
    std::vector<Arrival> VisibleDrop;

    // Things for this board.
    Slab<BlockInternal> Blocks;
    Slab<BlockerInternal> Blockers;
    Slab<BubbleInternal> Bubbles;
    Slab<BunnyInternal> Bunnies;
    Slab<BoomBoxInternal> BoomBoxes;
    Slab<TableClothInternal> Cloths;
    Slab<GardenHosePiecesInternal> GardenHoses;

    // The layers of a new chestnut.
    int GetChestnutLayers();
};

}
