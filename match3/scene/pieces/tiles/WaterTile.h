#pragma once

#include "match3/scene/pieces/tiles/Tile.h"

namespace ORVO::Match3 {

// Water, also under a bridge. Now and then there is a fish in it.
class WaterTile : public Tile {
protected:
    void OnStart() override;
};

}
