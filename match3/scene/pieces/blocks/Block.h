#pragma once

#include "match3/model/BlockInternal.h"
#include "match3/model/Visuals.h"
#include "platform/SceneObject.h"
#include "platform/Tween.h"

namespace ORVO {

class Animator;
class SpriteRenderer;
class Template;

}

namespace ORVO::Match3 {

class Blocker;
class Tile;

// Whatever lies on the tiles as a block, as the player sees it: pieces, boosters, keys, dirt … The rules
// decide where it goes. It falls there tile by tile, waits for those that have to pass first, and lets the
// game know when it has come to rest.
//
// Its object stands on the board. What is drawn lies below `VisualsChild`: effects move and hide that one,
// and the animator only moves what lies below it.
class Block : public Component, public VisualBlock {
public:
    // --- Set by the template ---
    Ref<SceneObject> VisualsChild;
    Ref<SpriteRenderer> BlockSpriteRenderer;
    Color PopColor; // of the particles when it goes
    const char* DestroySound = "board/pop";
    const char* LandSound = "board/land";
    const char* CollectSound = "board/collect"; // when it flies to its goal

    Match3::BlockInternal* BlockInternal = nullptr;
    Ref<Tile> CurrentTile;
    Ref<Blocker> Ice;
    float DefaultScale = 1;
    const Template* MadeFrom = nullptr; // by the factory, which may take it back

    // Shows what the rules say about it, right after it was made.
    virtual void Show(const Match3::BlockInternal& /*block*/) {}
    // The factory keeps it for the next time.
    virtual bool IsPooled() const { return false; }
    virtual void OnReUse(bool instantSpawn);
    // It comes into being where it lies.
    virtual void Appear();

    // --- Its place ---
    void SetBlockOnTile(Tile& tile);  // it lies there from now on
    void SwapBlockToTile(Tile& tile); // it belongs there, wherever it is to be seen
    void GlideBy(Tween way);          // and gets there by itself
    void SetIce(Blocker& ice);
    void ReturnToBoard();                // from whatever held it
    virtual void OnBlockOnTile(Tile&) {} // it has come to a tile, whichever way
    virtual void OnFreed(Tile&) {}       // the ice, blocker or bubble around it has gone

    // One frame of its fall. True when it waits and still can't go on. While something is being put on
    // the board, it comes to rest on the tile that it has reached.
    bool DropBlockUpdate(bool spawningLocked);

    // --- Its end ---
    void SafeDestroy(float delay);
    virtual void Recycle();

    // --- Looks ---
    void PlayHint(Ref<Tile> toTile); // it wants to go there
    void StopHint();
    // By a hint or a finger, also on its way back.
    bool IsLeaning() const { return held || hint.Running() || wayBack.Running(); }
    void TakeHold(); // a finger lies on it
    void LeanBy(Vec2 way);
    void LetGo();
    void EnableShaking(bool on);
    void Hop(double after); // for joy
    void PopParticle();
    Ref<ORVO::Animator> Animator;

    // The rules speak to it.
    void SetBlockInternal(Match3::BlockInternal* block) override { BlockInternal = block; }
    void PlaceAtSpawnPosition(const VisualTile& entry) override;
    void SetPath() override;
    void ClearWaiting() override { waiting = false; }
    bool IsAt(const VisualTile& tile) const override;
    void SetBlockOnTile(VisualTile& tile) override;
    void MysteryBagSpawnBlockOnTile(VisualTile& tile) override;
    void StreamTo(VisualTile& from, VisualTile& to) override;
    void LeaveBubble() override { ReturnToBoard(); }
    void PlayDestroyAnimation() override;
    void PlayDestroyAnimation(const VisualTile& newBooster) override;
    void SafeDestroy() override { SafeDestroy(0); }
    void TakeHitIce(bool lastLayer, bool delayedDestroy) override;

protected:
    virtual void OnTileChange(Tile* /*newTile*/) {} // before it is another one
    virtual void OnDestroyAnimationEnd();
    void OnCreate() override;
    void OnDestroy() override;
    void ListClipEvents(ClipEvents& events) override;

    void SetCurrentTile(Tile* tile);
    void SetFalling(bool on);
    void ForgetTile(); // the tile may take another one
    void StartDestroyAnimation(const char* trigger);
    // A lawn mower, goal or table cloth gets it: a picture of it flies there, and it is gone at once.
    bool IsCollected();

private:
    Tile& NextTile() const;
    bool PassesOver(const Tile& next) const;
    bool CanMoveOn() const;
    float SpeedAhead() const; // of the one before it on its way
    void EnterTile(Tile& tile);
    void PlaySpawnAnimation();
    float MoveToTile(float distance, Tile& tile, bool spawningLocked);
    float MoveToTeleportTile(float distance, Tile& exit);
    bool IncreasePathStep(Tile& tile);
    void CutLinks();

    float fallSpeed = 0;
    bool waiting = false, held = false;
    Ref<Tile> teleportEntrance; // while it passes a wormhole
    Tween glide, recycling, wayBack;
    Sequence hint;
};

}
