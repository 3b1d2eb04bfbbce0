#pragma once

#include "match3/model/BlockInternal.h"
#include "match3/model/LevelInternal.h"
#include "match3/model/Visuals.h"
#include "platform/Busy.h"
#include "platform/SceneObject.h"
#include "platform/Signal.h"

#include <memory>
#include <vector>

namespace ORVO::Match3 {

class Block;
class BlockManager;
class BoardEffects;
class BoomBox;
class Booster;
class ColorBooster;
class GrowingTile;
class LawnMower;
class TableCloth;
class Tile;

// What stands on the board knows nothing of levels, bars and lessons. Whoever runs the board is its host:
// the pieces ask it to let things fall, hand on what the player touches, and say what has happened to them.
class BoardHost : public Component, public VisualGame {
public:
    static Ref<BoardHost> Instance;

    // --- The board ---
    virtual bool HasBoard() const = 0; // not before the level has been loaded
    virtual LevelInternal& Board() const = 0;
    bool LevelStarted = false;                          // the player has been given the board
    bool Finished = false;                              // won, lost or left
    std::unique_ptr<Match3::BlockManager> BlockManager; // makes every block
    DroppedItems DroppingItems;                         // what moves now
    TileList DroppedTiles;                              // where something has just come to rest

    virtual void UpdateGrid() = 0;              // lets everything fall that can
    virtual void LookForMatches() = 0;          // now, even when the player is at play again
    virtual void SettleAgain() = 0;             // the player waits until the board has come to rest
    virtual void OnBlockGone(Block& block) = 0; // its tile is free

    // --- What has to be waited for ---
    // Whoever shows something that takes time holds one of these meanwhile.
    BusyCounter Acting{"Acting"};              // matches, shuffles, streams, animals, hoses
    BusyCounter LockedForSpawning{"Spawning"}; // something flies to its tile: what falls stops where it is
    BusyCounter TriggeringColorBooster{"Colour boosters"};
    BusyCounter TriggeredGrowers{"Growers"}; // full, and about to throw
    BusyCounter FlyingKeys{"Keys"};
    // Pieces fly to a mower or a cloth, or a cloth is rolled up: play goes on, but no level is lost
    // meanwhile.
    BusyCounter Collecting{"Collectors"};
    BusyCounter InputLocks{"Input"};
    [[nodiscard]] BusyCounter::Guard AddInputLock(const char* holder) { return InputLocks.Take(holder); }

    std::vector<Ref<Tile>> SpawningFireFlyTiles;    // colour boosters are on their way there
    TileList TriggeredFireworks;                    // rockets are on their way there
    std::vector<Ref<GrowingTile>> ActivatedGrowers; // throw their blocks as soon as there is room
    std::vector<Ref<BoomBox>> BoomBoxesDestroy;     // explode one after the other
    Ref<BoomBox> BoomBoxDestroy;                    // this one does now

    // --- Touches ---
    virtual void SelectTile(TileInternal& tile) = 0; // tapped
    virtual bool TakesSwipes() const = 0;            // not while a tool is held that takes a single tile
    virtual void TryMoveTileInDirection(TileInternal& tile, Point direction) = 0; // swiped
    virtual void ReleaseOver(TileInternal& tile) = 0;                             // a tool is used there
    virtual void ReleaseBesideBoard() = 0;                                        // and is put away here

    // --- Where it is shown ---
    Ref<SceneObject> TileObjectParent, BlockObjectParent, FishObjectParent;
    Ref<BoardEffects> Effects;
    // Things fly there, or come from there. Whoever shows them says where they are.
    Ref<SceneObject> MovesCounter, ColorBar;
    Ref<SceneObject> HiddenObjectGoal; // none when the level has no such goal

    // --- What happens on it ---
    Signal<Booster&> BoosterAppeared, BoosterSetOff;
    Signal<Vec3> ColorBoostersMet;  // two of them, and their blast clears the board
    Signal<Vec3, int> BoosterSpent; // it has gone off; the larger it was, the more it is worth
    Signal<ColorBooster&> ColorBoosterLanded;
    Signal<Vec3, int> ColorBoosterHits; // the one there has hit so many tiles by now
    // A piece of theirs was hit. `FloaterTargetReached` tells them when it has come to them.
    Signal<LawnMower&, Block&> LawnMowerCollects;
    Signal<TableCloth&, Block&> TableClothCollects;
    Signal<int> MovesArrived; // at their counter
    Signal<> HiddenObjectArrived;
    Signal<> RockCracked;

protected:
    BoardHost();
    ~BoardHost() override;
};

inline BoardHost& Host() { return *BoardHost::Instance; }

}
