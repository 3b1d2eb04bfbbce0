#pragma once

#include "match3/model/ScoreMove.h"
#include "platform/SceneObject.h"

namespace ORVO::Match3 {

class ColorBooster;

// Two fireflies dance around each other until they meet, and their blast clears the board.
class DoubleColorBoosterEffect : public Component {
public:
    float RippleRadius = 1, RippleStrength = 1;

    void Activate(ColorBooster& first, ColorBooster& second, const ScoreMatch& match);

private:
    Routine Play(Ref<ColorBooster> first, Ref<ColorBooster> second, ScoreMatch match);
};

}
