/*
 * Uncovers the honey that the tile's model holds once the destroyed block is gone.
 */
#include "match3/scene/blocks/HoneyJar.h"

#include "match3/scene/controller/Match3Game.h"
#include "match3/scene/tiles/Tile.h"

namespace ORVO::Match3 {

void HoneyJar::PlayDestroyAnimation() {
    busy = Game().Turn.Take("honey jar");
    Block::PlayDestroyAnimation();
}

void HoneyJar::OnDestroyAnimationEnd() {
    busy.Release();
    // Kept from before the base call, so the steps after it don't depend on CurrentTile.
    Ref<Tile> tile = CurrentTile;
    Block::OnDestroyAnimationEnd();
    BlockerInternal* honey = tile->TileInternal->GetBlocker(BlockerType::Honey);
    if (!honey || honey->Blocker)
        return;
    Game().CountBlockerSpawned();
    tile->SpawnBlocker(*honey);
}

}
