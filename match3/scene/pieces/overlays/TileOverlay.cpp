/*
 * Keeps the layer count of a covering and turns it into pictures, chips and sound. LoseLayer
 * lowers the count and starts the animation; the picture changes later, when the clip event calls
 * back.
 */
#include "match3/scene/pieces/overlays/TileOverlay.h"

#include "kit/audio/AudioManager.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"

#include <algorithm>

namespace ORVO::Match3 {

Ref<Animator> TileOverlay::Animator() const { return Get<ORVO::Animator>(); }

void TileOverlay::SetLayersAndImage(int layers) {
    Layers = layers;
    SwitchLayerImage();
}

// With three sprites, five layers give min(5, 3) - 1 = 2, the last sprite; one layer gives index
// 0.
void TileOverlay::SwitchLayerImage() {
    if (Layers < 1)
        VisualsChild->SetActive(false);
    else if (SpriteChild && !LayerSprites.empty())
        ShowPicture(*SpriteChild, LayerSprites[std::min(Layers, int(LayerSprites.size())) - 1]);
}

void TileOverlay::SetSortingOrder(int order) {
    if (SpriteChild)
        SpriteChild->Order = order;
}

void TileOverlay::LoseLayer() {
    if (Layers < 1)
        return;
    --Layers;
    Animator()->SetTrigger("Destroy");
    if (Layers == 0)
        DelayedDestroy();
}

// The count is already lowered when the clip event comes here, so the last hit finds zero layers
// and gets the final sound.
void TileOverlay::PlayParticlesAndSound() {
    if (BoardHost::Instance && Host().Effects)
        Host().Effects->Play(Chips, Object().Position());
    AudioManager::Play(Layers < 1 ? FinalSound : LayerSound);
}

void TileOverlay::ListClipEvents(ClipEvents& events) {
    events.Knows("SwitchLayerImageWithParticle", [this] {
        SwitchLayerImage();
        PlayParticlesAndSound();
    });
}

void TileOverlay::DelayedDestroy() { Object().Destroy(3); }
void TileOverlay::SafeDestroy() { Object().Destroy(); }

}
