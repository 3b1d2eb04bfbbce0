#pragma once

#include "match3/model/Kinds.h"

#include <memory>
#include <vector>

namespace ORVO::Match3 {

class LevelInternal;
struct TileInternal;
struct BlockInternal;
struct BlockerInternal;
struct DroppedItems;
struct Goal;
struct ScoreMatch;
struct ScoreMove;

// The board as the player sees it. The rules change the model at once and tell it here; how long
// that takes on the screen is the scene's affair. The model links to these with plain pointers, which
// a view clears, on both sides, when it goes. Boards without a picture have none of them.

class VisualBlock;
class VisualTile;

// Something that lies on a block or a tile: a box, ice, a lock ...
class VisualBlocker {
public:
    virtual void TakeHit() = 0;         // one layer less
    virtual void RemoveAllLayers() = 0; // a booster was made in its place
    virtual void StreamTo(VisualTile& from, VisualTile& to) = 0;

protected:
    ~VisualBlocker() = default;
};

class VisualBubble {
public:
    virtual void SetPath() = 0;      // the model's new path is to be followed
    virtual void ClearWaiting() = 0; // the old one no longer
    virtual bool IsAt(const VisualTile& tile) const = 0;
    virtual void UnLinkBlock() = 0;
    virtual void PlayMatchAnimation() = 0;
    virtual void SafeDestroy() = 0;
    virtual void StreamTo(VisualTile& from, VisualTile& to) = 0;

protected:
    ~VisualBubble() = default;
};

class VisualBlock {
public:
    virtual void SetBlockInternal(BlockInternal* block) = 0;

    // Coming and moving
    virtual void PlaceAtSpawnPosition(const VisualTile& entry) = 0;
    virtual void SetPath() = 0;
    virtual void ClearWaiting() = 0;
    virtual bool IsAt(const VisualTile& tile) const = 0;
    virtual void SetBlockOnTile(VisualTile& tile) = 0;
    virtual void MysteryBagSpawnBlockOnTile(VisualTile& tile) = 0;
    virtual void StreamTo(VisualTile& from, VisualTile& to) = 0;
    virtual void LeaveBubble() = 0; // back among the blocks of the board, upright and at its own scale

    // Going
    virtual void PlayDestroyAnimation() = 0;
    virtual void PlayDestroyAnimation(const VisualTile& newBooster) = 0; // it goes into that booster
    virtual void SafeDestroy() = 0;                                      // at once

    // One layer of ice less; with the last one the ice leaves the block.
    virtual void TakeHitIce(bool lastLayer, bool delayedDestroy) = 0;

    // Only some kinds of blocks are asked for these.
    virtual void LowerLayers() {}              // dirt, gem, statue, chestnut: shows the next layer, if any
    virtual void LowerAmount() {}              // firefly jar
    virtual void TakeHit() {}                  // mushroom
    virtual void SetFinalMushroom() {}         // the one whose hit ends them all
    virtual void DestroyBodyBlock() {}         // garden hose: takes off its last piece, here and in the model
    virtual int Floating() const { return 0; } // lawn mower: pictures still on their way to it
    virtual void JumpOut() {}                  // butterfly: leaves over the top of the board
    virtual void HopTo(VisualTile& /*from*/, VisualTile& /*to*/) {} // bunny
    // A booster goes off. It takes itself off the model's tile before it waits for anything.
    virtual void Explode(LevelInternal&, TileInternal* /*newBoosterTile*/) {}
    virtual void TriggerColorBooster(std::shared_ptr<ScoreMove>, const ScoreMatch&) {}

protected:
    ~VisualBlock() = default;
};

class VisualBoomBox {
public:
    virtual void DestroyColor(BlockColor color) = 0; // nothing when it no longer shows the colour
    virtual void PlayDestroyAnimation() = 0;

protected:
    ~VisualBoomBox() = default;
};

class VisualHiddenObject {
public:
    virtual void PlayDestroyAnimation() = 0; // its tiles forget it

protected:
    ~VisualHiddenObject() = default;
};

// The rules only count for a table cloth; all the rest is between the scene and its views.
class VisualTableCloth {
protected:
    ~VisualTableCloth() = default;
};

class VisualLilyPad {
public:
    virtual void StreamTo(VisualTile& from, VisualTile& to) = 0; // the tiles know at once

protected:
    ~VisualLilyPad() = default;
};

class VisualTile {
public:
    // What is shown standing on the tile, and what is on its way there. These only set the link.
    virtual VisualBlock* GetBlock() const = 0;
    virtual void SetBlock(VisualBlock* block) = 0;
    virtual void SetReservedBlock(VisualBlock* block) = 0;
    virtual VisualBubble* GetBubble() const = 0;
    virtual void SetBubble(VisualBubble* bubble) = 0;
    virtual void SetReservedBubble(VisualBubble* bubble) = 0;
    virtual VisualBoomBox* GetBoomBox() const = 0;
    virtual VisualHiddenObject* GetHiddenObject() const = 0;
    virtual VisualLilyPad* GetLilyPad() const = 0;

    // Makes the view of a blocker that came out of a mystery bag.
    virtual void SpawnBlocker(BlockerInternal& blocker) = 0;
    virtual void RemoveBlocker(VisualBlocker* blocker) = 0;
    virtual void ClearBlockers() = 0;
    virtual void RemoveBunny() = 0;

    virtual void LowerGrass() = 0;
    virtual void LowerStone() = 0;
    virtual void LowerRope(WallType side) = 0; // with the last layer the rope goes

    virtual bool HasIvy() const = 0;
    virtual bool HasLockedIvy() const = 0;
    virtual void SetIvy(bool locked) = 0;
    virtual void LowerIvy() = 0;

    // A grower grows, and throws its blocks onto other tiles when it is full.
    virtual void IncreaseStage() {}
    virtual void SpawnBlocks(const std::vector<VisualTile*>& /*targets*/) {}

protected:
    ~VisualTile() = default;
};

// The game that is played on the visible board.
class VisualGame {
public:
    // A view for a block of this kind, colour and layers, hidden until it enters the board; or at
    // once for what comes out of a mystery bag, with its ice. None when there is no such asset.
    virtual VisualBlock* CreateBlock(const BlockInternal& block) = 0;
    virtual VisualBlock* CreateBlockFromMysteryBag(const BlockInternal& block) = 0;

    virtual void SetDroppingItems(DroppedItems items) = 0; // takes the hint away when something drops
    virtual bool HasJustDropped(const TileInternal& tile) const = 0;
    virtual void SetPossibleMatches(std::vector<ScoreMove> moves) = 0;
    virtual int KeysBeingDestroyed() const = 0; // on their way to their locks

    virtual int MovesLeft() const = 0;
    virtual void AddMoves(int moves) = 0; // gained on the board
    virtual void AddColorBoosterPoints(VisualBlock& booster, int points) = 0;
    virtual void CountColorBoosterTriggered() = 0;
    virtual void CountBlockerSpawned() = 0;

    virtual void OnGoalCollected(Goal& goal, VisualBlock* block) = 0;
    virtual void OnGoalIncreased(Goal& goal) = 0;

    // A butterfly trades places with what stands above it.
    virtual void MoveButterfly(VisualTile& from, VisualTile& to) = 0;

protected:
    ~VisualGame() = default;
};

}
