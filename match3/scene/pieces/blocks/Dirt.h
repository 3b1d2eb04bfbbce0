#pragma once

#include "match3/scene/pieces/blocks/LayeredBlock.h"

namespace ORVO::Match3 {

class Match3Tile;

// Earth, perhaps with a gem in it. It falls like a piece, but can't be swapped. Its ground joins that of the
// dirt around it.
class Dirt : public LayeredBlock {
public:
    Ref<SpriteRenderer> DirtSpriteRenderer;
    const Match3Tile* DirtTileRules = nullptr;

    void OnBlockOnTile(Tile&) override { UpdateDirt(true); }
    void PlayDestroyAnimation() override;

protected:
    void OnTileChange(Tile*) override { UpdateDirt(true); }
    void OnStart() override { UpdateDirt(false); }
    void OnUpdate() override; // while it falls

private:
    void UpdateDirt(bool updateNeighbours);
    bool destroying = false; // and no longer part of the ground
};

}
