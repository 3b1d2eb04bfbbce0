#pragma once

#include "match3/scene/pieces/blocks/Block.h"

namespace ORVO::Match3 {

// The plain piece that the player lines up.
class ColorBlock : public Block {
public:
    bool IsPooled() const override { return true; }
};

}
