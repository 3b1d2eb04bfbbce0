#pragma once

#include "match3/model/Visuals.h"
#include "platform/SceneObject.h"

#include <vector>

namespace ORVO {

class SpriteRenderer;

}

namespace ORVO::Match3 {

class Tile;

// Lies under the grass and stone of several tiles. Uncovered, it flies to its goal.
class HiddenObject : public Component, public VisualHiddenObject {
public:
    Ref<SpriteRenderer> Picture; // lying on its side, 3 units high

    void SetOnTiles(const std::vector<Ref<Tile>>& tiles);
    void PlayDestroyAnimation() override;

private:
    std::vector<Ref<Tile>> tiles;
    bool vertical = false;
};

}
