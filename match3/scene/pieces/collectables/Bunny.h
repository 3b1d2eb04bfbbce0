#pragma once

#include "match3/scene/pieces/blocks/Block.h"

namespace ORVO::Match3 {

// Hides in tall grass, and hops on once its grass has been cut short. It is no block of its tile.
class Bunny : public Block {
public:
    static constexpr float HopPause = 0.5f, HopTime = 1; // the turn is looked at first

    void Setup(Tile& tile, BunnyInternal& bunny);
    void Appear() override; // its grass is short now
    void HopTo(VisualTile& from, VisualTile& to) override;

protected:
    void OnDestroy() override;

private:
    BunnyInternal* bunnyInternal = nullptr;
};

}
