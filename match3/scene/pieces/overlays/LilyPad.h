#pragma once

#include "match3/model/Visuals.h"
#include "platform/SceneObject.h"

namespace ORVO::Match3 {

// Carries a block over the water.
class LilyPad : public Component, public VisualLilyPad {
public:
    void StreamTo(VisualTile& from, VisualTile& to) override;
};

}
