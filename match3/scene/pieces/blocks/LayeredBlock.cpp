/*
 * Keeps the number of layers of a block and shows the picture that belongs to it, with chips and a
 * sound for each layer lost but the last.
 */
#include "match3/scene/pieces/blocks/LayeredBlock.h"

#include "kit/audio/AudioManager.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "platform/Drawing.h"

#include <algorithm>

namespace ORVO::Match3 {

void LayeredBlock::Show(const Match3::BlockInternal& block) {
    // A block without layers counts as having one, which keeps the picture index from going below
    // 0.
    Layers = std::max(block.Layers, 1);
    SwitchLayerImage();
}

void LayeredBlock::SwitchLayerImage() {
    // With three pictures, 2 layers show index 1, and 5 layers show index 2.
    if (!LayerSprites.empty())
        ShowPicture(*BlockSpriteRenderer, LayerSprites[std::min(Layers, int(LayerSprites.size())) - 1]);
}

// With the last one it goes, and shows that by itself.
void LayeredBlock::LowerLayers() {
    if (--Layers < 1)
        return;
    SwitchLayerImage();
    Host().Effects->Play(Chips, Object().Position());
    AudioManager::Play(LayerSound);
}

}
