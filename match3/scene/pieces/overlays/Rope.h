#pragma once

#include "match3/model/Kinds.h"
#include "platform/SceneObject.h"

#include <vector>

namespace ORVO {

class SpriteRenderer;
struct Sprite;

}

namespace ORVO::Match3 {

class Tile;

// Lies on the upper or left edge of a tile, between two posts, until it has been hit often enough. Where
// ropes meet they share a post.
class Rope : public Component {
public:
    int Layers = 0;

    // --- Set by the template ---
    Ref<SpriteRenderer> SpriteRope;
    std::vector<const Sprite*> RopeLayers;      // from one layer up
    Ref<SpriteRenderer> SpritePot1, SpritePot2; // left and right, or below and above

    void Setup(Tile& tile, WallType side, int layers);
    void TakeHit();
    void SwitchNeighbourImages(); // it has gone: the ropes around it need their posts

private:
    void SetPotImage();
    WallType wallType = WallType::Top;
    Ref<Tile> currentTile;
};

}
