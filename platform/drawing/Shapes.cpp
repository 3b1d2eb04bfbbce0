#include "platform/drawing/Shapes.h"

#include <algorithm>
#include <array>

namespace ORVO {

namespace {

// Where a side of a rectangle is cut: in the target and as fractions of the picture.
struct Cuts {
    std::array<float, 4> Target, Picture;
    float Middle; // so much of what lies between the borders has room at its own size

    Cuts(float from, float size, float first, float last, float drawn, float unit) {
        float kept = (first + last) * unit;
        float squeeze = kept > size && kept > 0 ? size / kept : 1; // no room for both borders
        Target = {from, from + first * unit * squeeze, from + size - last * unit * squeeze, from + size};
        Picture = {0, first / drawn, 1 - last / drawn, 1};
        const float middle = (drawn - first - last) * unit;
        Middle = middle > 0 ? std::min(1.0f, (Target[2] - Target[1]) / middle) : 1;
    }
};

}

// Its middle alone.
static void Crop(float& from, float& size, float kept) {
    from += size * (1 - kept) / 2;
    size *= kept;
}

void DrawSliced(DrawList& list, const Sprite& picture, const Box& target, float unit, Color color) {
    auto [left, bottom, right, top] = picture.Border;
    if (bottom == 0 && top == 0) // only as long as it likes: its ends keep their shape at any height
        unit = target.Height / picture.Height;
    Cuts x(target.X, target.Width, left, right, picture.Width, unit);
    Cuts y(target.Y, target.Height, bottom, top, picture.Height, unit);
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column) {
            Box piece = {x.Target[column], y.Target[row], x.Target[column + 1] - x.Target[column],
                         y.Target[row + 1] - y.Target[row]};
            Box part = {x.Picture[column], y.Picture[row], x.Picture[column + 1] - x.Picture[column],
                        y.Picture[row + 1] - y.Picture[row]};
            // A short edge is cut: squeezed, its line would be taken from a smaller copy of the picture, and
            // be smeared.
            if (row == 1 && column != 1)
                Crop(part.Y, part.Height, y.Middle);
            if (column == 1 && row != 1)
                Crop(part.X, part.Width, x.Middle);
            if (piece.Width > 0 && piece.Height > 0 && part.Width > 0 && part.Height > 0)
                list.Picture(picture, piece, color, part);
        }
}

void DrawTiled(DrawList& list, const Sprite& picture, const Box& target, float unit, Color color) {
    float width = picture.Width * unit, height = picture.Height * unit;
    if (width <= 0 || height <= 0 || target.Width / width * target.Height / height > 10000)
        return;
    for (float y = 0; y < target.Height; y += height)
        for (float x = 0; x < target.Width; x += width) {
            Box part = {0, 0, std::min(1.0f, (target.Width - x) / width),
                        std::min(1.0f, (target.Height - y) / height)};
            list.Picture(picture, {target.X + x, target.Y + y, part.Width * width, part.Height * height},
                         color, part);
        }
}

void DrawSector(DrawList& list, const Sprite* picture, const Box& target, float fraction, Color color) {
    static constexpr Vec2 quarters[] = {{1, 1}, {1, 0}, {0, 0}, {0, 1}}; // clockwise from the top
    Vec2 half = {target.Width / 2, target.Height / 2}, middle = target.Centre();
    for (int i = 0; i < 4; ++i) {
        float passed = Clamp01(fraction * 4 - float(i));
        if (passed <= 0)
            break;
        if (passed < 1) {
            float angle = (float(i) + passed) * Pi / 2;
            list.SetHand(middle, {std::sin(angle), std::cos(angle)});
        }
        auto [right, upper] = quarters[i];
        Box piece = {target.X + right * half.X, target.Y + upper * half.Y, half.X, half.Y};
        if (picture)
            list.Picture(*picture, piece, color, {right / 2, upper / 2, 0.5f, 0.5f});
        else
            list.Rectangle(piece, color);
        list.ClearHand();
    }
}

void DrawBeams(DrawList& list, const Sprite& picture, const Box& target, int count, Color color) {
    const Box &drawn = picture.Drawn, &part = picture.Part;
    // Two neighbours share an edge near the middle. Further out there is room for a beam's soft rim.
    constexpr float Shared = 0.05f, End = 0.977f, HalfWidth = 0.129f;
    float half = Pi / float(count), x = Shared * std::cos(half), y = Shared * std::sin(half);
    const Vec2 shape[] = {{0, 0}, {x, -y}, {End, -HalfWidth}, {End, HalfWidth}, {x, y}};
    for (int i = 0; i < count; ++i) {
        float turned = 2 * half * float(i), along = std::cos(turned), up = std::sin(turned);
        std::array<DrawList::Corner, 5> corners;
        for (std::size_t k = 0; k < corners.size(); ++k) {
            Vec2 at = {0.5f + (shape[k].X * along - shape[k].Y * up) / 2,
                       0.5f + (shape[k].X * up + shape[k].Y * along) / 2};
            corners[k] = {{target.X + at.X * target.Width, target.Y + at.Y * target.Height},
                          {part.X + part.Width * (at.X - drawn.X) / drawn.Width,
                           part.Y + part.Height * (1 - (at.Y - drawn.Y) / drawn.Height)},
                          color};
        }
        list.Polygon(&picture, corners);
    }
}

}
