#pragma once

#include "match3/model/BlockInternal.h"

#include <optional>
#include <vector>

namespace ORVO::Match3 {

class VisualTile;

enum class TileKind : unsigned char {
    None,    // a hole in the board
    Block,   // an ordinary tile
    Water,   // holds a block only while it carries a lily pad
    Tunnel,  // a bridge that blocks and bubbles pass in one step
    Growing, // a grower: holds nothing, grows when something next to it is matched
};

// A cell of the board. It keeps its place and kind for the whole level; what lies on it comes and
// goes. Rules ask a tile what it allows instead of looking at its contents themselves. Where a
// question can be `reserved`, it is about the board as it will be once the running drop has ended.
struct TileInternal {
    TileKind Kind = TileKind::None;

    // Edges. The right and the lower edge belong to the tiles there.
    bool TopWall = false;
    bool LeftWall = false;
    int TopRope = 0;
    int LeftRope = 0;

    bool Entry = false;
    bool Exit = false;
    bool FallingObjectEntry = false;
    bool SpecialEntry = false;     // fireworks, mystery bags and keys may appear here
    bool SpecialOnlyEntry = false; // and here nothing else
    bool ChestnutEntry = false;
    bool ButterflyEntry = false;

    bool HiddenObject = false;
    bool LilyPad = false;
    bool OverWater = false;          // a tunnel's look
    bool OvergrownInProcess = false; // honey is just growing onto the tile
    std::optional<bool> Ivy;         // true: locked
    int Grass = 0;
    int Stone = 0;
    int LockCount = 0;
    int AmountOfNeighbours = 0;

    Point Location;
    int CurrentStage = 0; // of a grower

    BlockInternal* Block = nullptr;
    BlockInternal* ReservedBlock = nullptr;
    BubbleInternal* Bubble = nullptr;
    BubbleInternal* ReservedBubble = nullptr;
    BunnyInternal* Bunny = nullptr;
    BoomBoxInternal* BoomBox = nullptr;
    TableClothInternal* TableCloth = nullptr;
    VisualTile* Tile = nullptr;
    BlockerList Blockers;

    // Kinds
    bool IsWaterTile() const { return Kind == TileKind::Water; }
    bool IsTunnelTile() const { return Kind == TileKind::Tunnel; }
    bool IsGrowingTile() const { return Kind == TileKind::Growing; }
    bool IsBlockTile() const { return Kind == TileKind::Block || Kind == TileKind::Water; }

    bool HasTopWall() const { return TopWall || TopRope > 0; }
    bool HasLeftWall() const { return LeftWall || LeftRope > 0; }

    // Entries and exits
    bool IsEntry() const { return Entry; }
    bool IsFallingObjectEntry() const { return FallingObjectEntry; }
    bool IsSpecialEntry() const { return SpecialEntry; }
    bool IsSpecialOnlyEntry() const { return SpecialOnlyEntry; }
    bool IsChestnutEntry() const { return ChestnutEntry; }
    bool IsButterflyEntry() const { return ButterflyEntry; }
    bool IsExit() const { return Exit; }

    // Blocks
    BlockInternal* GetBlock(bool reserved = false) const { return reserved ? ReservedBlock : Block; }
    bool HasBlock(bool reserved = false) const {
        return reserved ? ReservedBlock != nullptr : Block && !Block->Spawned;
    }
    void SetBlock(BlockInternal* block) {
        if (HoldsThings()) {
            Block = block;
            if (block)
                block->CurrentTile = this;
        }
    }
    void RemoveBlock() { Block = nullptr; }
    void SetReservedBlock(BlockInternal* block) {
        if (HoldsThings())
            ReservedBlock = block;
    }
    void RemoveReservedBlock() { ReservedBlock = nullptr; }

    // What may happen to them
    bool IsMoveable() const;
    bool IsDroppable(bool reserved) const {
        const BlockInternal* block = GetBlock(reserved);
        return block && LetsBlocksGo() && (IsTunnelTile() || (block->IsMoveable() && !HasBubble(reserved)));
    }
    bool LetsBlocksGo() const { // those that can move
        if (TableCloth || IsTunnelTile())
            return !TableCloth;
        for (const BlockerInternal* blocker : Blockers)
            if (blocker->BlockerType != BlockerType::TallGrass)
                return false;
        return !IsLocked() && !GetIvy();
    }
    bool CanHoldBlock() const {
        return Kind == TileKind::Block ? !BoomBox && !TableCloth : Kind == TileKind::Water && LilyPad;
    }
    bool CanBlocksFallThrough() const { return IsTunnelTile() || HasBlocker(BlockerType::TallGrass); }
    bool IsBare() const { // but for a block or a bubble
        return Kind == TileKind::Block && !BoomBox && !TableCloth && Blockers.empty() && !IsLocked() &&
               !GetIvy();
    }
    // Nothing but a block would keep others from coming in, over a free edge.
    bool IsOpen() const { return CanHoldBlock() && !BoomBox && !HasBlockers() && !IsLocked() && !GetIvy(); }
    bool IsSwapable() const;
    bool IsMatchable() const { return IsMatchableWhile(BlockState::Settled); }
    bool IsMatchableForBooster() const { return IsMatchableWhile(BlockState::AlmostThere); }
    bool IsMatchableWithColorBooster() const {
        return IsBlockTile() && Block && (Block->IsColoredKind() || Block->IsChestnut()) &&
               BlockersAreMatchable() && !IsLocked();
    }
    bool IsAffectedByNeighbouringMatch(std::optional<BlockColor> matchColor) const;
    bool BlockerBlocksBeingAffectedByBooster() const;
    bool IsEmpty() const { return !IsBlockTile() || (!Block && Blockers.empty()); }

    // Locks are counted: effects that overlap each take and give back their own.
    bool IsLocked() const { return LockCount != 0; }
    void AddLock() { LockCount += IsBlockTile(); }
    void RemoveLock() { LockCount -= IsBlockTile(); }

    // Blockers, in the order in which they came
    bool HasBlockers() const { return !Blockers.empty(); }
    const BlockerList& GetBlockers() const { return Blockers; }
    BlockerInternal* GetBlocker(BlockerType type) const { // the first of its type
        for (BlockerInternal* blocker : Blockers)
            if (blocker->BlockerType == type)
                return blocker;
        return nullptr;
    }
    bool HasBlocker(BlockerType type) const { return GetBlocker(type) != nullptr; }
    bool HasHoneyBlocker() const { return HasBlocker(BlockerType::Honey); }
    void AddBlocker(BlockerInternal* blocker);
    bool RemoveBlocker(const BlockerInternal* blocker) { return Blockers.Remove(blocker); }

    // The ground
    bool HasGrass() const { return Grass > 0; }
    int GetGrass() const { return Grass; }
    void LowerGrass();
    bool HasStone() const { return Stone > 0; }
    int GetStone() const { return Stone; }
    void LowerStone();
    bool HasHiddenObjectBlockingLayers() const { return Grass > 0 || Stone > 0; }
    int GetHiddenObjectBlockingLayers() const { return Grass + Stone; }
    bool HasHiddenObject() const { return HiddenObject; }
    void RemoveHiddenObject() { HiddenObject = false; }
    bool HasIvy() const { return Ivy.has_value(); }
    bool GetIvy() const { return Ivy.value_or(false); } // locked
    void SetIvy(bool locked) {
        if (IsBlockTile())
            Ivy = locked;
    }
    void LowerIvy();

    // Everything else
    BubbleInternal* GetBubble(bool reserved = false) const { return reserved ? ReservedBubble : Bubble; }
    bool HasBubble(bool reserved = false) const { return GetBubble(reserved) != nullptr; }
    void SetBubble(BubbleInternal* bubble) {
        if (HoldsThings())
            Bubble = bubble;
    }
    void RemoveBubble() { Bubble = nullptr; }
    void SetReservedBubble(BubbleInternal* bubble) {
        if (HoldsThings())
            ReservedBubble = bubble;
    }
    void RemoveReservedBubble() { ReservedBubble = nullptr; }

    bool HasBunny() const { return Bunny != nullptr; }
    BunnyInternal* GetBunny() const { return Bunny; }
    void SetBunny(BunnyInternal* bunny) {
        if (IsBlockTile())
            Bunny = bunny;
    }
    void RemoveBunny() { Bunny = nullptr; }

    bool HasBoomBox() const { return BoomBox != nullptr; }
    BoomBoxInternal* GetBoomBox() const { return BoomBox; }
    void RemoveBoomBox() { BoomBox = nullptr; }
    bool HasTableCloth() const { return TableCloth != nullptr; }
    void RemoveTableCloth() { TableCloth = nullptr; }

    bool IsOvergrownInProcess() const { return OvergrownInProcess; }
    void SetOvergrownInProcess(bool overgrown) { OvergrownInProcess = overgrown && IsBlockTile(); }

    // Growers
    int GetGrowerStage() const { return CurrentStage; }
    void IncreaseGrowerStage();
    void ResetGrowerStage() { CurrentStage = 0; }
    BlockColor GetGrowerColor() const { return BlockColor::Orange; }
    int GetGrowerSpawnCount() const { return 4; }

private:
    bool HoldsThings() const { return IsBlockTile() || IsTunnelTile(); }
    bool BlockersAreMatchable() const {
        for (const BlockerInternal* blocker : Blockers)
            if (!blocker->Matchable)
                return false;
        return true;
    }
    bool IsMatchableWhile(BlockState leastState) const {
        return Block && Block->Matchable && Block->BlockState >= leastState &&
               Block->BlockState <= BlockState::Settled && IsBlockTile() && !IsLocked() && !TableCloth &&
               BlockersAreMatchable();
    }
};

}
