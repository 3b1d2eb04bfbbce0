#pragma once

#include "match3/scene/pieces/blocks/Block.h"
#include "platform/Busy.h"

#include <vector>

namespace ORVO {
struct Sprite;
}

namespace ORVO::Match3 {

// Collects pieces of its colour. When it is full it drives off in its direction and clears everything in its
// way.
class LawnMower : public Block {
public:
    std::vector<const Sprite*> ImageSprites; // driving up, right, down, left
    Ref<SceneObject> TopMask;                // the gauge

    void Show(const Match3::BlockInternal& block) override;
    void Expect() { ++floating; } // one more is on its way
    void FloaterTargetReached();
    int Floating() const override { return floating; }

private:
    Routine Drive();
    int floating = 0;
    BusyCounter::Guard spawning, input;
};

}
