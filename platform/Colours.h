#pragma once

#include "base/Error.h"
#include "base/Text.h"
#include "platform/Math.h"

#include <charconv>
#include <optional>
#include <string_view>

namespace ORVO {

// As designers write them: "e2574f". None when it can't be read.
inline std::optional<Color> ReadColour(std::string_view text) {
    unsigned rgb = 0;
    const char* end = text.data() + text.size();
    if (text.size() != 6 || std::from_chars(text.data(), end, rgb, 16).ptr != end)
        return std::nullopt;
    return Color::Hex(rgb);
}

inline Color ToColour(std::string_view text) {
    const std::optional<Color> colour = ReadColour(text);
    return colour ? *colour : throw Error(Format("\"{0}\" is no colour", text));
}

}
