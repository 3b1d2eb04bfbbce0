#pragma once

#include "match3/scene/pieces/blocks/Block.h"
#include "platform/Busy.h"

namespace ORVO::Match3 {

// Breaks, and leaves its honey on the tile.
class HoneyJar : public Block {
public:
    using Block::PlayDestroyAnimation;
    void PlayDestroyAnimation() override;

protected:
    void OnDestroyAnimationEnd() override;

private:
    BusyCounter::Guard busy; // the honey is on the tile already, and can't be seen yet
};

}
