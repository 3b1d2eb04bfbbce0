/*
 * Sets up the sprite renderers for the pictures of the board and sizes them in cells.
 */
#include "match3/scene/pieces/board/AssetTemplates.h"

#include "kit/Layers.h"
#include "platform/Drawing.h"

namespace ORVO::Match3 {

void ShowPicture(SpriteRenderer& renderer, const Sprite* picture) {
    constexpr float cell = 128;
    renderer.Picture = picture;
    renderer.Shape = SpriteRenderer::Mode::Sliced;
    // A picture of 64 by 128 pixels becomes 0.5 by 1. Without a picture the size is zero.
    renderer.Size = picture ? Vec2{picture->Width / cell, picture->Height / cell} : Vec2();
}

SpriteRenderer& AddPicture(SceneObject& parent, const char* name, const char* picture, int order) {
    auto& renderer = parent.AddChild<SpriteRenderer>(name);
    renderer.Layer = Layers::Match3;
    renderer.Order = order;
    // Null leaves the renderer empty for a later ShowPicture.
    if (picture)
        ShowPicture(renderer, Sprites::Get(picture));
    return renderer;
}

}
