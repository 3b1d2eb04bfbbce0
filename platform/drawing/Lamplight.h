#pragma once

#include "platform/Math.h"

#include <vector>

namespace ORVO {

// All lamps that are on, as every corner of a picture asks for them.
class Lamplight {
public:
    void Collect();
    bool Reaches(Vec3 middle, float around, Vec3 up) const; // anything that is so large
    // On something upright that is parallel to the picture: a colour whose alpha says how much of the light
    // there it is.
    Color At(Vec3 place, Vec3 up) const;

private:
    struct Pool {
        Vec2 Middle, Reach; // x and z
        float Strength;
    };
    std::vector<Pool> pools;
};

}
