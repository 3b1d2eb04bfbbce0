#pragma once

#include "platform/Math.h"

#include <optional>
#include <string>
#include <string_view>

namespace ORVO {

// How the letters of a label look, as a line of assets/fonts/looks.txt says. Lengths are in parts of the
// text's size.
struct TextLook {
    std::string Name;
    Color Fill;
    std::optional<Color> Bottom; // the fill runs into it
    Color Outline;
    float OutlineWidth = 0;
    Color Shadow = {0, 0, 0, 0};
    float ShadowDown = 0, ShadowBlur = 0;

    static const TextLook&
    Get(std::string_view name); // an unknown one is logged, and is the first of the file
    static TextLook Read(std::string_view line);
};

}
