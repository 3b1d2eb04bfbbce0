#include "tools/atlas/Areas.h"

#include <algorithm>

namespace ORVO::AtlasTool {

namespace {

// Smaller copies of a picture spread what is there.
constexpr int Spread = 6;
// What is empty has to be so large to be worth a few more pieces.
constexpr int LeastEmpty = 1000;

struct Marks {
    int Width;
    std::vector<std::uint8_t> Of; // each pixel
};

// The largest rectangle of marked pixels within an area.
Area Largest(const Marks& marks, const Area& within) {
    Area best;
    std::vector<int> heights(within.Right + 1); // of the marked columns that end in this row
    struct Step {
        int Left, Height;
    };
    std::vector<Step> steps; // rising from left to right
    for (int y = within.Top; y < within.Bottom; ++y) {
        steps.clear();
        for (int x = within.Left; x <= within.Right; ++x) {
            heights[x] = x < within.Right && marks.Of[y * marks.Width + x] ? heights[x] + 1 : 0;
            int left = x;
            while (!steps.empty() && steps.back().Height >= heights[x]) {
                left = steps.back().Left;
                Area area = {left, y + 1 - steps.back().Height, x, y + 1};
                if (area.Size() > best.Size())
                    best = area;
                steps.pop_back();
            }
            steps.push_back({left, heights[x]});
        }
    }
    return best;
}

// What is left of an area around the largest empty rectangle in it, and so on.
void CutOut(const Marks& empty, const Area& area, std::vector<Area>& pieces) {
    if (area.Size() == 0)
        return;
    Area hole = Largest(empty, area);
    if (hole.Size() < LeastEmpty) {
        pieces.push_back(area);
        return;
    }
    CutOut(empty, {area.Left, area.Top, area.Right, hole.Top}, pieces);
    CutOut(empty, {area.Left, hole.Top, hole.Left, hole.Bottom}, pieces);
    CutOut(empty, {hole.Right, hole.Top, area.Right, hole.Bottom}, pieces);
    CutOut(empty, {area.Left, hole.Bottom, area.Right, area.Bottom}, pieces);
}

Marks FindEmpty(const Raster& picture) {
    int width = picture.PixelWidth, height = picture.PixelHeight;
    Marks across = {width, std::vector<std::uint8_t>(picture.Pixels.size(), 1)}, empty = across;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            if (picture.Pixels[y * width + x] >> 24)
                std::fill(&across.Of[y * width + std::max(0, x - Spread)],
                          &across.Of[y * width + std::min(width - 1, x + Spread)] + 1, 0);
    for (int y = 0; y < height; ++y)
        for (int row = std::max(0, y - Spread); row <= std::min(height - 1, y + Spread); ++row)
            for (int x = 0; x < width; ++x)
                empty.Of[y * width + x] &= across.Of[row * width + x];
    return empty;
}

}

Area FindSolid(const Raster& picture) {
    Marks solid = {picture.PixelWidth, {}};
    for (std::uint32_t pixel : picture.Pixels)
        solid.Of.push_back(pixel >> 24 == 255);
    return Largest(solid, {0, 0, picture.PixelWidth, picture.PixelHeight});
}

std::vector<Area> FindInked(const Raster& picture) {
    std::vector<Area> pieces;
    CutOut(FindEmpty(picture), {0, 0, picture.PixelWidth, picture.PixelHeight}, pieces);
    int size = 0;
    for (const Area& piece : pieces)
        size += piece.Size();
    if (size > 0.85f * float(picture.PixelWidth * picture.PixelHeight))
        pieces.clear();
    return pieces;
}

}
