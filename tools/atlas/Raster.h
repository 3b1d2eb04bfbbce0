#pragma once

#include "tools/atlas/AtlasList.h"

#include <cstdint>
#include <memory>

namespace ORVO::AtlasTool {

struct Area {
    int Left = 0, Top = 0, Right = 0, Bottom = 0; // in pixels; the last two are the first outside
    int Size() const { return (Right - Left) * (Bottom - Top); }
};

// A picture in pixels, without the empty rim around it.
struct Raster {
    float Width = 0, Height = 0; // of the whole picture, in the drawing's units
    Vec2 Pivot;                  // fractions from the lower left
    Box Drawn;                   // the part of the picture that is not empty, in fractions
    int PixelWidth = 0, PixelHeight = 0;
    std::vector<std::uint32_t> Pixels; // rows from the top; red in the lowest byte, premultiplied
    Area Solid;                        // see Areas.h
    std::vector<Area> Inked;
};

// Draws pictures; keeps the drawings that it has read, since many pictures can be parts of one.
// Every thread needs one of its own.
class Painter {
public:
    explicit Painter(std::string folder); // where the drawings are
    ~Painter();
    Raster Paint(const Picture& picture);

private:
    struct Drawing;
    Drawing& Open(const Picture& picture);

    std::string folder;
    std::vector<std::unique_ptr<Drawing>> drawings;
};

}
