#pragma once

#include "platform/Drawing.h"
#include "platform/Label.h"

#include <cstdio>
#include <string>

namespace ORVO::LevelEditor {

inline std::string Short(float number) {
    char text[16];
    std::snprintf(text, sizeof text, "%.3g", double(number));
    return text;
}

// Where a picture isn't shown as it was drawn: " #FF0000", or " 45%" when one can see through it.
inline std::string TintOf(const Drawable& drawable) {
    Color tint = drawable.Tint;
    if (tint == Color{})
        return "";
    char text[24];
    std::snprintf(text, sizeof text, " #%02X%02X%02X", unsigned(tint.R * 255 + 0.5f),
                  unsigned(tint.G * 255 + 0.5f), unsigned(tint.B * 255 + 0.5f));
    std::string shown = text == std::string(" #FFFFFF") ? "" : text;
    return tint.A < 1 ? shown + " " + Short(tint.A * 100) + "%" : shown;
}

}
