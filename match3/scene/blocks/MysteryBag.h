#pragma once

#include "match3/scene/blocks/Block.h"
#include "match3/scene/moves/TileLock.h"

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
