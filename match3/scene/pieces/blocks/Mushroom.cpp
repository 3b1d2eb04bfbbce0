/*
 * Runs a mushroom from its first hit to the joint end of all mushrooms. A hit lowers the layers,
 * which starts the down clip; when that ends on the final mushroom, it sends a wave over the board
 * that destroys each one after a delay. Busy guards keep the board waiting until each has left the
 * grid.
 */
#include "match3/scene/pieces/blocks/Mushroom.h"

#include "kit/audio/AudioManager.h"
#include "match3/model/Hits.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/EngineRandom.h"

namespace ORVO::Match3 {

// The picture isn't swapped here: the animator picks the state from the number.
void Mushroom::SwitchLayerImage() { Animator->SetInt("Layers", Layers); }

// They don't all nod in time.
void Mushroom::OnStart() { Animator->Advance(float(10 + EngineRandom::Below(20))); }

void Mushroom::TakeHit() {
    --Layers;
    SwitchLayerImage();
    Host().Effects->Play(Chips, Object().Position());
    AudioManager::Play("elements/mole-hit");
}

// The board waits for all of them from here on.
void Mushroom::SetFinalMushroom() {
    isFinalMushroom = true;
    // Taken at once, as the wave only starts when the down clip has ended.
    busy = Host().Acting.Take("mushrooms");
}

void Mushroom::ListClipEvents(ClipEvents& events) {
    Block::ListClipEvents(events);
    events.Needs("OnMoleDownEnd", [this] { OnMoleDownEnd(); });
}

void Mushroom::OnMoleDownEnd() {
    // The clip ends on each mushroom that is hit, but only the final one may start the wave.
    if (!isFinalMushroom)
        return;
    AudioManager::Play("elements/mole-reward");
    for (const TileInternal* tile : GetAllMushroomsInGrid(Host().Board().Grid)) {
        auto* mushroom = static_cast<Mushroom*>(tile->GetBlock()->Block);
        // The new guard is taken before the old one is let go, so the board isn't free in between.
        mushroom->busy = Host().Acting.Take("mushroom");
        // Four cells away at 0.05 each means a delay of 0.2.
        float distance = Distance(Object().Position(), mushroom->Object().Position());
        After(*mushroom, distance * DestroyDelayPerDistance,
              [mushroom] { mushroom->PlayDestroyAnimation(); });
    }
}

void Mushroom::PlayDestroyAnimation() {
    Layers = 0;
    SwitchLayerImage();
    AudioManager::Play("elements/mole-down");
}

void Mushroom::OnDestroyAnimationEnd() {
    Host().Effects->Play(Chips, Object().Position());
    // The tile is still needed here, so the block leaves the rules before the base class ends the
    // view. The guard is released after that, and then the grid is updated.
    RemoveWithIce(*CurrentTile->TileInternal, Host().Board());
    LayeredBlock::OnDestroyAnimationEnd();
    busy.Release();
    Host().UpdateGrid();
}

}
