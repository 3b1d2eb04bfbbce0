#include "match3/scene/pieces/collectables/MysteryBag.h"

#include "kit/audio/AudioManager.h"
#include "match3/model/MysteryBags.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/Match3Game.h"

namespace ORVO::Match3 {

void MysteryBag::PlayDestroyAnimation() {
    lock = TileLock(Game().Board(), *CurrentTile->TileInternal);
    AudioManager::Play("elements/bag");
    StartDestroyAnimation("Destroy");
}

void MysteryBag::PlayDestroyAnimation(const VisualTile&) { PlayDestroyAnimation(); }

void MysteryBag::OnDestroyAnimationEnd() {
    Ref<Tile> tile = CurrentTile;
    Block::OnDestroyAnimationEnd();
    if (!tile->Block)
        SpawnNewBlock(Game().Board(), *tile->TileInternal);
    lock.Release();
    Game().UpdateGrid();
}

}
