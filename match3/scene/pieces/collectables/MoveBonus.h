#pragma once

#include "match3/scene/pieces/blocks/Block.h"

namespace ORVO {

class Label;

}

namespace ORVO::Match3 {

// Brings extra moves: it flies to their counter, which counts them when it is there.
class MoveBonus : public Block {
public:
    Ref<Label> MoveTextRenderer;
    float FlyTime = 0.6f;

    void PlayDestroyAnimation() override;
    void PlayDestroyAnimation(const VisualTile&) override { PlayDestroyAnimation(); }
};

}
