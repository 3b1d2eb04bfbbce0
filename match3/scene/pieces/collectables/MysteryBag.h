#pragma once

#include "match3/scene/pieces/blocks/Block.h"
#include "match3/scene/pieces/tiles/TileLock.h"

namespace ORVO::Match3 {

// Opens when it is matched, and leaves something else on its tile.
class MysteryBag : public Block {
public:
    void PlayDestroyAnimation() override;
    void PlayDestroyAnimation(const VisualTile& newBooster) override;

protected:
    void OnDestroyAnimationEnd() override;

private:
    TileLock lock; // nothing falls in meanwhile
};

}
