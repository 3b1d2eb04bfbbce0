#include "tools/atlas/Shade.h"

#include <algorithm>

namespace ORVO::AtlasTool {

static constexpr int Rim = 4; // pixels that the softness reaches over the outline

// Each pixel with its neighbours in a row or column, which lie `step` apart.
static void Soften(std::vector<float>& alpha, int width, int height, int across, int down) {
    std::vector<float> before = alpha;
    auto at = [&](int x, int y) {
        return x < 0 || y < 0 || x >= width || y >= height ? 0 : before[std::size_t(y) * width + x];
    };
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            alpha[std::size_t(y) * width + x] =
                (at(x - across, y - down) + 2 * at(x, y) + at(x + across, y + down)) / 4;
}

Raster MakeShade(const Raster& picture) {
    Raster shade = picture;
    int width = shade.PixelWidth = picture.PixelWidth + 2 * Rim;
    int height = shade.PixelHeight = picture.PixelHeight + 2 * Rim;
    float wide = picture.Drawn.Width / float(picture.PixelWidth),
          high = picture.Drawn.Height / float(picture.PixelHeight);
    shade.Drawn = {picture.Drawn.X - Rim * wide, picture.Drawn.Y - Rim * high, float(width) * wide,
                   float(height) * high};
    std::vector<float> alpha(std::size_t(width) * height);
    for (int y = 0; y < picture.PixelHeight; ++y)
        for (int x = 0; x < picture.PixelWidth; ++x) {
            // What is only tinted on the ground casts none.
            float solid = float(picture.Pixels[std::size_t(y) * picture.PixelWidth + x] >> 24) / 255;
            alpha[std::size_t(y + Rim) * width + x + Rim] = std::clamp(2 * solid - 0.9f, 0.f, 1.f);
        }
    for (int i = 0; i < 2; ++i) {
        Soften(alpha, width, height, 1, 0);
        Soften(alpha, width, height, 0, 1);
    }
    shade.Pixels.clear();
    for (float one : alpha) { // white, premultiplied: the game tints it
        std::uint32_t level = std::uint32_t(one * 255 + 0.5f);
        shade.Pixels.push_back(level * 0x01010101u);
    }
    return shade;
}

}
