#pragma once

#include <cstdint>
#include <vector>

namespace ORVO {

// How far each pixel is from the edge of a shape: 128 on the edge, more inside, less outside; 0 and 255
// stand for `reach` pixels. The field is that much larger than the shape on every side.
struct DistanceField {
    int Width, Height;
    std::vector<std::uint8_t> Values;

    // From a smooth picture of the shape, which tells where in a pixel the edge passes.
    DistanceField(const std::uint8_t* shape, int width, int height, int pitch, int reach);
};

}
