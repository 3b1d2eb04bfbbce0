#pragma once

#include "match3/scene/pieces/blocks/Block.h"

#include <vector>

namespace ORVO::Match3 {

// Each hit lets one firefly out; with the last one the jar goes.
class FireFlyJar : public Block {
public:
    std::vector<Ref<SceneObject>> Bees; // the last one leaves first

    void Show(const Match3::BlockInternal& block) override;
    void LowerAmount() override;
    void PlayDestroyAnimation() override;

private:
    void KeepBees(int amount);
};

}
