#pragma once

#include "match3/scene/pieces/blocks/Block.h"

namespace ORVO::Match3 {

// Climbs one tile in every turn, past what is above it, and is lost when it gets over the top.
class Butterfly : public Block {
public:
    static constexpr float HopPause = 0.5f, HopTime = 0.55f; // the turn is looked at first

    void PlayHop();
    void JumpOut() override;
};

}
