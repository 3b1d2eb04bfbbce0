#pragma once

#include "platform/Drawing.h"

#include <vector>

namespace ORVO {

// Rain falls before the picture, wherever one looks, in the stormy season; it begins and ends slowly. It
// leaves out what is under a roof.
class Rain : public LineRenderer {
public:
    static constexpr float Away = 12; // from the camera

    void Draw(DrawList& list, Color color) override;

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    float strength = 0; // from none to all of it
};

// Cut-open rooms, and whatever else stays dry: a part of an upright picture, from its lower left corner.
class DryPlace : public Component {
public:
    Vec2 Size;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

}
