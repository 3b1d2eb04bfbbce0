#pragma once

#include "match3/model/BlockInternal.h"
#include "match3/model/Visuals.h"
#include "match3/scene/pieces/overlays/TileOverlay.h"

#include <string>

namespace ORVO::Match3 {

class Tile;

// Something that holds a tile until it has been hit often enough: boxes, chains, ice, rocks, locks.
class Blocker : public TileOverlay, public VisualBlocker {
public:
    Match3::BlockerInternal* BlockerInternal = nullptr; // none for ice, which the block counts
    Ref<Tile> CurrentTile;

    // None when no template shows it.
    static Blocker* Create(const std::string& id, int layers);
    void Link(Match3::BlockerInternal& blocker);
    void SetCurrentTile(Tile& tile);

    void TakeHit() override;
    void RemoveAllLayers() override;
    void StreamTo(VisualTile& from, VisualTile& to) override;

protected:
    virtual void OnTileChange() {}
    void OnDestroy() override;
};

}
