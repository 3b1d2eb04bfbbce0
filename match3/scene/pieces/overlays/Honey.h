#pragma once

#include "match3/scene/pieces/overlays/Blocker.h"

namespace ORVO::Match3 {

class Match3Tile;

// Sticks over a tile, and runs together with the honey beside it. Two layers join only their like.
class Honey : public Blocker {
public:
    static constexpr float GrowTime = 0.5f;
    const Match3Tile* HoneyTileRules = nullptr;
    const Match3Tile* DoubleHoneyTileRules = nullptr;

    void SwitchLayerImage() override;
    void PlayAppearAnimation(Point from); // flows over from there

protected:
    void OnTileChange() override { UpdateHoney(true); }

private:
    void UpdateHoney(bool updateNeighbours);
};

}
