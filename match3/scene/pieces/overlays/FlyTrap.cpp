/*
 * Keeps the block of its tile as a child while it has layers, and gives it back at the end. A hit
 * only lowers the count and tells the animator; the clip for 0 layers ends in
 * OnDestroyAnimationEnd, which does the removal.
 */
#include "match3/scene/pieces/overlays/FlyTrap.h"

#include "kit/audio/AudioManager.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Animator.h"

namespace ORVO::Match3 {

void FlyTrap::OnTileChange() {
    Block* block = CurrentTile->Block.Get();
    if (block && !CurrentTile->TileInternal->HasBubble()) { // else that holds it
        block->Object().SetParent(BlockParent.Get());
        block->Object().SetLocalPosition({});
        block->Object().SetLocalScale(block->DefaultScale);
    }
    SwitchLayerImage();
}

void FlyTrap::SwitchLayerImage() {
    Animator()->SetInt("Layers", Layers);
    Animator()->SetBool("Full", CurrentTile && CurrentTile->TileInternal->HasBlock());
}

void FlyTrap::TakeHit() {
    --Layers;
    SwitchLayerImage();
}

void FlyTrap::ListClipEvents(ClipEvents& events) {
    events.Needs("OnDestroyAnimationEnd", [this] { OnDestroyAnimationEnd(); });
    events.Knows("PlayOpenAudio", [] { AudioManager::Play("elements/flytrap-open"); });
    events.Knows("PlayCloseAudio", [] { AudioManager::Play("elements/flytrap-close"); });
}

void FlyTrap::OnDestroyAnimationEnd() {
    VisualsChild->SetActive(false);
    // Held in a list of its own, since ReturnToBoard may take children away from BlockParent
    // during the loop.
    std::vector<SceneObject*> held = BlockParent->Children();
    for (SceneObject* object : held)
        if (Block* block = object->Get<Block>())
            block->ReturnToBoard();
    // The blocker leaves the model and the tile first, so that UpdateGrid no longer finds it
    // there.
    CurrentTile->TileInternal->RemoveBlocker(BlockerInternal);
    CurrentTile->RemoveBlocker(this);
    if (!Host().Acting.Busy()) // else it falls with what the match lets fall
        Host().UpdateGrid();
    Host().SettleAgain();
    SafeDestroy();
}

}
