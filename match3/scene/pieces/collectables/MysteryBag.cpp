/*
 * Opens a bag while its tile is locked, and puts a new block there once the bag is gone. Both
 * animations take the lock at their start. OnDestroyAnimationEnd releases it only after the spawn
 * and updates the grid last, so the update finds the tile filled and unlocked.
 */
#include "match3/scene/pieces/collectables/MysteryBag.h"

#include "kit/audio/AudioManager.h"
#include "match3/model/MysteryBags.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/tiles/Tile.h"

namespace ORVO::Match3 {

void MysteryBag::PlayDestroyAnimation() {
    lock = TileLock(Host().Board(), *CurrentTile->TileInternal);
    AudioManager::Play("elements/bag");
    StartDestroyAnimation("Destroy");
}

// It opens all the same, and leaves what was in it on its own tile.
void MysteryBag::PlayDestroyAnimation(const VisualTile& newBooster) {
    lock = TileLock(Host().Board(), *CurrentTile->TileInternal);
    AudioManager::Play("elements/bag");
    StartDestroyAnimation("BoosterForming");
    Vec3 goal = static_cast<const Tile&>(newBooster).Object().Position();
    MoveTo(Object(), goal, 0.25).With(Ease::InSine).Then(*this, [this] { OnDestroyAnimationEnd(); });
}

void MysteryBag::OnDestroyAnimationEnd() {
    Ref<Tile> tile = CurrentTile;
    Block::OnDestroyAnimationEnd();
    // A block that stands on the tile by now is kept.
    if (!tile->Block)
        SpawnNewBlock(Host().Board(), *tile->TileInternal);
    lock.Release();
    Host().UpdateGrid();
}

}
