#pragma once

#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/board/BoardEffects.h"

#include <vector>

namespace ORVO {

struct Sprite;

}

namespace ORVO::Match3 {

// Has to be hit several times, and shows how often still: statues, and the base of dirt, chestnuts and
// mushrooms.
class LayeredBlock : public Block {
public:
    int Layers = 0;
    std::vector<const Sprite*> LayerSprites; // from one layer up; more layers look like the last
    BoardEffects::Kind Chips = BoardEffects::Pebbles;
    const char* LayerSound = "elements/rock";

    void Show(const Match3::BlockInternal& block) override;
    void LowerLayers() override;

protected:
    virtual void SwitchLayerImage();
};

}
