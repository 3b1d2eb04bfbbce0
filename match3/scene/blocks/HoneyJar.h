#pragma once

#include "match3/scene/blocks/Block.h"

namespace ORVO::Match3 {

// Breaks, and leaves its honey on the tile.
class HoneyJar : public Block {
protected:
    void OnDestroyAnimationEnd() override;
};

}
