#pragma once

#include "platform/Math.h"

#include <vector>

namespace ORVO {

// Pools of sun and patches of shade: soft tints on whatever ground lies there.
struct GroundLight {
    struct Patch {
        Vec2 Middle, Reach; // x and z
        Color Tint;         // as strong as its alpha
    };
    Color Everywhere;
    std::vector<Patch> Patches; // each over those before it

    Color At(Vec2 place) const;
};

void SetGroundLight(const GroundLight& light); // like the ambient colour, for all that is drawn from now on

}
