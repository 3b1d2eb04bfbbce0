#pragma once

#include "platform/Math.h"

#include <string_view>
#include <vector>

namespace ORVO {

struct Texture;

// How far around a glyph its page knows the distance to the outline, in pixels of the page. Outlines and
// shadows of words are drawn from that, crisp at every size.
constexpr int GlyphReach = 16;

// A letter's picture. Sizes are in parts of the text's size.
struct Glyph {
    Box Ink;      // from the pen
    int Font = 0; // 0 is the game's own
    unsigned Number = 0;

    // Where the ink is drawn; known once it has been asked for with `Fonts::Paint`.
    const Texture* Page = nullptr; // none: a blank
    Box On;                        // from 0 to 1, counted from the upper left corner
};

// The game's font, and others for characters that it lacks.
namespace Fonts {

constexpr float Ascent = 1, LineHeight = 1.25f; // in parts of the text's size
constexpr float PagePixels = 72;                // of a text's size on the pages

// One after another as they are read. None spans several characters.
struct Placed {
    const Glyph* Picture;
    int Character; // of the text, that it belongs to
    Vec2 Offset;   // from the pen
    float Advance; // of the pen
};
void Shape(std::u32string_view text, std::vector<Placed>& placed);

const Glyph& Paint(const Glyph& glyph);

}

}
