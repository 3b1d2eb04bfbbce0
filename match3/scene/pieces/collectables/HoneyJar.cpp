/*
 * Holds a busy guard while the jar breaks, then gives a view to the honey that the model already
 * has on the tile.
 */
#include "match3/scene/pieces/collectables/HoneyJar.h"

#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/tiles/Tile.h"

namespace ORVO::Match3 {

void HoneyJar::PlayDestroyAnimation() {
    busy = Host().Acting.Take("honey jar");
    Block::PlayDestroyAnimation();
}

void HoneyJar::OnDestroyAnimationEnd() {
    busy.Release();
    Ref<Tile> tile = CurrentTile;
    Block::OnDestroyAnimationEnd();
    BlockerInternal* honey = tile->TileInternal->GetBlocker(BlockerType::Honey);
    // Honey that is shown already gets no second view.
    if (!honey || honey->Blocker)
        return;
    Host().CountBlockerSpawned();
    tile->SpawnBlocker(*honey);
}

}
