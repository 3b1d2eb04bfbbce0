#pragma once

#include "platform/SceneObject.h"

namespace ORVO {

class ParticleSystem;

}

namespace ORVO::Match3 {

class Tile;

// A light wind between two tiles that change their blocks.
class MoveSwapEffect : public Component {
public:
    Ref<ParticleSystem> HorizontalEffect, VerticalEffect;

    void PlaySwapEffect(const Tile& tile1, const Tile& tile2);
    static MoveSwapEffect& Build(SceneObject& parent);
};

}
