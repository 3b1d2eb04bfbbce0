#pragma once

#include "match3/scene/pieces/blocks/Block.h"
#include "platform/Busy.h"

#include <vector>

namespace ORVO {
class LineRenderer;
struct Sprite;
}

namespace ORVO::Match3 {

// Collects pieces of its colour. When it is full it drives off in its direction and clears everything in its
// way.
class LawnMower : public Block {
public:
    std::vector<const Sprite*> ImageSprites; // driving up, right, down, left
    Ref<SceneObject> TopMask;                // the gauge
    Ref<SceneObject> TopCap;                 // on it when it is full

    void Show(const Match3::BlockInternal& block) override;
    void Expect() { ++floating; } // one more is on its way
    void FloaterTargetReached();
    int Floating() const override { return floating; }

protected:
    void OnUpdate() override;

private:
    Routine Drive();
    int floating = 0;
    Ref<LineRenderer> track; // the lawn is shorter there
    bool mowing = false;
    BusyCounter::Guard spawning, input;
};

}
