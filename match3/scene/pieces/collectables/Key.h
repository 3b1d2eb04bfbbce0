#pragma once

#include "match3/scene/pieces/blocks/Block.h"
#include "platform/Busy.h"

namespace ORVO::Match3 {

// Flies to a lock when it is matched, and takes one layer off it.
class Key : public Block {
public:
    void PlayDestroyAnimation() override;
    void PlayDestroyAnimation(const VisualTile&) override { PlayDestroyAnimation(); }

protected:
    void OnDestroyAnimationEnd() override;

private:
    void ChooseLock();
    TileInternal* targetTile = nullptr;
    BlockerInternal* targetLock = nullptr;
    BusyCounter::Guard flying;
};

}
