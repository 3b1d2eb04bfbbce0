/*
 * Holds the tile rules that weigh several contents against each other, and the changes that a
 * picture has to follow. The questions read the model, while the changes alter it and then tell
 * the view, if there is one.
 */
#include "match3/model/TileInternal.h"

#include "match3/model/Visuals.h"

#include <algorithm>

namespace ORVO::Match3 {

bool TileInternal::IsMoveable() const {
    // The pointer serves as the answer: false without a block, true for one in a tunnel, where the
    // tests below don't apply.
    if (!Block || IsTunnelTile())
        return Block;
    return Blockers.empty() && Block->Ice == 0 && !IsLocked() && !Block->Has(StandsFirm | OnlyFalls) &&
           !GetIvy();
}

bool TileInternal::IsSwapable() const {
    return IsBlockTile() && Blockers.empty() && !BoomBox && (IsWaterTile() ? LilyPad : !TableCloth) &&
           (!Block || (Block->Ice == 0 && Block->IsSwapable())) && !IsLocked() && !GetIvy();
}

// The order decides what takes the hit: a cover is asked before what lies under it. A box over an
// iced block answers true before the ice is looked at, and a colour box answers for its own colour
// alone.
bool TileInternal::IsAffectedByNeighbouringMatch(std::optional<BlockColor> matchColor) const {
    if (!IsBlockTile())
        return IsGrowingTile();
    if (TableCloth || HasBlocker(BlockerType::Lock))
        return false;
    if (HasBlocker(BlockerType::Box) || HasBlocker(BlockerType::TallGrass))
        return true;
    if (const BlockerInternal* box = GetBlocker(BlockerType::ColorBox))
        return matchColor == box->Color;
    if (HasBlocker(BlockerType::Honey) || HasBlocker(BlockerType::FlyTrap))
        return true;
    if (const BlockerInternal* rock = GetBlocker(BlockerType::Rock))
        return rock->Layers == 1;
    if (BoomBox)
        return true;
    if (!Block || HasBlocker(BlockerType::Chain))
        return false;
    if (Block->BlockState != BlockState::AlmostThere && Block->BlockState != BlockState::Settled)
        return false;
    if (Block->Has(ShieldedByIce) && (Block->Ice != 0 || GetIvy()))
        return false;
    if (Block->IsMushroom() && Block->Layers != 2)
        return false; // it is down already
    return Block->Has(HitFromBeside);
}

bool TileInternal::BlockerBlocksBeingAffectedByBooster() const {
    return TableCloth || BoomBox ||
           (HasBlocker(BlockerType::Lock) && !HasBlocker(BlockerType::Box) &&
            !HasBlocker(BlockerType::ColorBox));
}

void TileInternal::AddBlocker(BlockerInternal* blocker) {
    if (IsBlockTile()) {
        // Both links are set together; on a tile of another kind neither changes.
        Blockers.Add(blocker);
        blocker->CurrentTile = this;
    }
}

void TileInternal::LowerGrass() {
    Grass -= Grass > 0;
    if (Tile)
        Tile->LowerGrass();
}

void TileInternal::LowerStone() {
    Stone -= Stone > 0;
    if (Tile)
        Tile->LowerStone();
}

void TileInternal::LowerIvy() {
    if (!Ivy)
        return;
    if (Tile && (*Ivy ? !Tile->HasLockedIvy() : !Tile->HasIvy()))
        return; // the picture is still behind: this hit came too early
    // Locked ivy takes two hits: true becomes false, which still counts as ivy but no longer holds
    // the block, and the next hit removes it.
    if (*Ivy)
        Ivy = false;
    else
        Ivy.reset();
    if (Tile)
        Tile->LowerIvy();
}

void TileInternal::IncreaseGrowerStage() {
    ++CurrentStage;
    if (Tile)
        Tile->IncreaseStage();
}

}
