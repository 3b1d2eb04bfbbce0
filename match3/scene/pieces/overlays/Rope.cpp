/*
 * Shows a rope by the number of its layers and decides which of its two posts it draws. The posts
 * are worked out from the counts in the grid, not from the other Rope objects, so that a corner
 * where several ropes meet gets one post.
 */
#include "match3/scene/pieces/overlays/Rope.h"

#include "kit/audio/AudioManager.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/board/AssetTemplates.h"
#include "match3/scene/pieces/board/BoardEffects.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Drawing.h"
#include "platform/Tween.h"

#include <algorithm>

namespace ORVO::Match3 {

// There must be at least 1 layer, as the picture is looked up at one less.
void Rope::Setup(Tile& tile, WallType side, int layers) {
    currentTile = tile;
    wallType = side;
    Layers = layers;
    ShowPicture(*SpriteRope, RopeLayers[std::min(Layers, int(RopeLayers.size())) - 1]);
    SetPotImage();
}

// A post stands wherever no other rope brings one.
void Rope::SetPotImage() {
    const Grid& grid = Host().Board().Grid;
    Point here = currentTile->TileInternal->Location;
    auto has = [&](WallType side, int dx, int dy) {
        const TileInternal* tile = grid.At(here + Point{dx, dy});
        return tile && (side == WallType::Top ? tile->TopRope : tile->LeftRope) > 0;
    };
    bool first, second;
    // Two upper ropes side by side need three posts: the right end is always drawn, the left end
    // only where no rope comes from the left.
    if (wallType == WallType::Top) {
        first = !has(WallType::Top, -1, 0);
        second = true;
    } else {
        // Upper ropes come first at a corner; between two left ropes the upper one brings the
        // post, with its lower end.
        first = !has(WallType::Top, 0, -1) && !has(WallType::Top, -1, -1);
        second = !has(WallType::Top, 0, 0) && !has(WallType::Top, -1, 0) && !has(WallType::Left, 0, 1);
    }
    SpritePot1->Object().SetActive(first);
    SpritePot2->Object().SetActive(second);
}

void Rope::TakeHit() {
    // The object stays for 0.3 seconds after the last layer, and hits in that time do nothing.
    if (Layers < 1)
        return;
    --Layers;
    Host().Effects->Play(BoardEffects::Threads, SpriteRope->Object().Position());
    AudioManager::Play(Layers > 0 ? "elements/rope" : "elements/rope-last");
    if (Layers > 0) {
        ShowPicture(*SpriteRope, RopeLayers[std::min(Layers, int(RopeLayers.size())) - 1]);
        return;
    }
    // It falls apart, and takes its posts along.
    ScaleTo(Object(), 0, 0.2).With(Ease::InBack);
    Object().Destroy(0.3);
}

// The grid must have dropped this rope first, or SetPotImage still counts on its posts.
void Rope::SwitchNeighbourImages() {
    const Grid& grid = Host().Board().Grid;
    for (int dx = -1; dx <= 1; ++dx)
        for (int dy = -1; dy <= 1; ++dy)
            if (const TileInternal* tile = grid.At(currentTile->TileInternal->Location + Point{dx, dy}))
                for (const Ref<Rope>& rope : {ViewOf(*tile).TopRope, ViewOf(*tile).LeftRope})
                    if (rope)
                        rope->SetPotImage();
}

}
