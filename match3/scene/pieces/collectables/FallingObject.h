#pragma once

#include "match3/scene/pieces/blocks/Block.h"

namespace ORVO::Match3 {

// Has to be brought down to an exit, where it leaves the board unless something holds it.
class FallingObject : public Block {
public:
    void OnBlockOnTile(Tile& tile) override { RemoveIfOnExit(tile); }
    void OnFreed(Tile& tile) override { RemoveIfOnExit(tile); }

private:
    void RemoveIfOnExit(Tile& tile);
};

}
