#pragma once

#include "platform/Drawing.h"

#include <vector>

namespace ORVO {

// Shows a picture or a piece of ground bit by bit: a wall from left to right behind the brush, a path from
// the gate to the door, grass outwards from where somebody has weeded.
class Reveal : public Component {
public:
    bool Outwards = false; // ground only, in a circle about `Middle`
    Vec3 Middle;           // in the world

    void Show(float amount); // from 0 to 1, which is all of it
    Vec3 EdgeAt(float amount) const;

private:
    void Cut(GroundRenderer& ground, float amount) const;

    Sprite part; // of the picture
    const Sprite* whole = nullptr;
    struct Shape {
        Ref<GroundRenderer> Ground;
        std::vector<Vec2> Points;
        float BorderWidth;
    };
    std::vector<Shape> shapes;
};

}
