/*
 * Turns a sound and its instruments into stereo samples at one fixed rate; Left and Right have to
 * stay equally long, since Count asks only Left.
 */
#pragma once

#include "tools/sounds/Score.h"

#include <vector>

namespace ORVO {

constexpr int Rate = 44100;

struct Samples {
    std::vector<float> Left, Right;
    std::size_t Count() const { return Left.size(); }
};

Samples Render(const Sound& sound, const Instruments& instruments);

}
