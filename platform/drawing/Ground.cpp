/*
 * Tints the ground with light and draws a ground shape, plain or paved with a repeating picture,
 * with a border if it has a width. `SetGroundLight` fills `lit`, the one map the grounds here
 * share. `Draw` has `CutUp` split the shape into triangles, and with a picture into grid cells
 * too, whenever shape or picture width differ from the last cut. The pieces are kept between
 * frames; those in view go to the list with tint and picture place worked out per corner.
 */
#include "platform/GroundLight.h"
#include "platform/drawing/DrawList.h"

#include <algorithm>
#include <cmath>

namespace ORVO {

constexpr float LightStep = 2; // units

namespace {

// Twice the signed area: above 0 if a, b, c run counterclockwise, 0 on a line. For (0, 0), (3, 0),
// (0, 4) it is 12.
float Turn(Vec2 a, Vec2 b, Vec2 c) { return (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X); }

// Takes one ear after another off a shape that may have dents.
std::vector<std::vector<Vec2>> Triangles(std::vector<Vec2> points) {
    // The sum is twice the shape's area, negative if it runs clockwise. The ear test wants
    // counterclockwise, so such a shape is turned round.
    float area = 0;
    for (std::size_t i = 0; i < points.size(); ++i)
        area += Turn({}, points[i], points[(i + 1) % points.size()]);
    if (area < 0)
        std::reverse(points.begin(), points.end());
    std::vector<std::vector<Vec2>> triangles;
    auto isEar = [&](Vec2 a, Vec2 b, Vec2 c) {
        if (Turn(a, b, c) <= 0)
            return false;
        // Compared by value, so another point at the same place as a corner doesn't block the ear.
        // One on an edge does.
        return std::none_of(points.begin(), points.end(), [&](Vec2 p) {
            return !(p == a) && !(p == b) && !(p == c) && Turn(a, b, p) >= 0 && Turn(b, c, p) >= 0 &&
                   Turn(c, a, p) >= 0;
        });
    };
    while (points.size() >= 3) {
        std::size_t ear = 0, count = points.size();
        while (ear < count &&
               !isEar(points[(ear + count - 1) % count], points[ear], points[(ear + 1) % count]))
            ++ear;
        if (ear == count) // what is left crosses itself, or is a mere line
            break;
        triangles.push_back({points[(ear + count - 1) % count], points[ear], points[(ear + 1) % count]});
        points.erase(points.begin() + ear);
    }
    return triangles;
}

// What of the shape lies beyond a line along one axis.
std::vector<Vec2> Beyond(const std::vector<Vec2>& shape, float Vec2::*axis, float line, float sign) {
    std::vector<Vec2> left;
    for (std::size_t i = 0; i < shape.size(); ++i) {
        Vec2 here = shape[i], next = shape[(i + 1) % shape.size()];
        // Distances from the line, at least 0 on the side that stays. With the line at 1, an edge
        // from 0 to 4 has -1 and 3, so the new corner is mixed in at -1 / -4 = 0.25. The signs
        // differ there, so the divisor isn't 0.
        float inside = (here.*axis - line) * sign, nextInside = (next.*axis - line) * sign;
        if (inside >= 0)
            left.push_back(here);
        if ((inside >= 0) != (nextInside >= 0))
            left.push_back(Mix(here, next, inside / (inside - nextInside)));
    }
    return left;
}

}

Color GroundLight::At(Vec2 place) const {
    Color tint = Everywhere;
    for (const Patch& patch : Patches) {
        float x = (place.X - patch.Middle.X) / patch.Reach.X, y = (place.Y - patch.Middle.Y) / patch.Reach.Y;
        // 1 in the middle and 0 from the rim on. Halfway out it is 0.75, and squared, 0.5625 of
        // the patch's alpha is mixed in. Later patches lie over earlier ones.
        float near = std::max(0.f, 1 - x * x - y * y);
        tint = Mix(tint, patch.Tint.WithAlpha(1), near * near * patch.Tint.A);
    }
    return tint;
}

// The light as it is asked for in every frame: worked out once for each unit of the ground.
static struct LightMap {
    Vec2 Corner;
    int Width = 0, Height = 0;
    std::vector<Color> Tints;

    Color At(Vec2 place) const {
        if (Tints.empty())
            return {};
        // Stops short of the last column and row because the mix reads the next one too: with a
        // Width of 9, x ends at 7.999 and reads columns 7 and 8. Places off the map get the tint
        // of its edge.
        float x = Clamp(place.X - Corner.X, 0, float(Width) - 1.001f),
              y = Clamp(place.Y - Corner.Y, 0, float(Height) - 1.001f);
        const Color* near = &Tints[std::size_t(y) * Width + std::size_t(x)];
        float aside = x - std::floor(x);
        return Mix(Mix(near[0], near[1], aside), Mix(near[Width], near[Width + 1], aside), y - std::floor(y));
    }
} lit;

void SetGroundLight(const GroundLight& light) {
    lit = {};
    if (light.Patches.empty())
        return;
    Vec2 least = {1e9f, 1e9f}, most = {-1e9f, -1e9f};
    for (const GroundLight::Patch& patch : light.Patches) {
        least = {std::min(least.X, patch.Middle.X - patch.Reach.X),
                 std::min(least.Y, patch.Middle.Y - patch.Reach.Y)};
        most = {std::max(most.X, patch.Middle.X + patch.Reach.X),
                std::max(most.Y, patch.Middle.Y + patch.Reach.Y)};
    }
    lit.Corner = least;
    // One more for what `int` cuts off and one for the far end: -3 to 4.5 gives 7 + 2 = 9 columns,
    // from -3 to 5.
    lit.Width = int(most.X - least.X) + 2;
    lit.Height = int(most.Y - least.Y) + 2;
    for (int y = 0; y < lit.Height; ++y)
        for (int x = 0; x < lit.Width; ++x)
            lit.Tints.push_back(light.At(least + Vec2{float(x), float(y)}));
}

// Each edge moved inside. Nothing is left of what is too thin.
static std::vector<Vec2> Shrunk(const std::vector<Vec2>& triangle, float by) {
    float a = Distance(triangle[1], triangle[2]), b = Distance(triangle[2], triangle[0]),
          c = Distance(triangle[0], triangle[1]), around = a + b + c;
    // Twice the area divided by the perimeter: sides 3, 4, 5 give 12 / 12 = 1. To move the edges
    // in by 0.1, the corners then keep 0.9 of their way from the middle.
    float inside =
        std::abs(Turn(triangle[0], triangle[1], triangle[2])) / around; // from the middle to each edge
    if (inside <= by)
        return {};
    Vec2 middle = (triangle[0] * a + triangle[1] * b + triangle[2] * c) * (1 / around);
    std::vector<Vec2> smaller;
    for (Vec2 corner : triangle)
        smaller.push_back(Mix(middle, corner, 1 - by / inside));
    return smaller;
}

// A paved ground hides what lies below it in large pieces. They come first, an empty one ends them, and the
// small ones follow that are painted.
void GroundRenderer::CutUp() {
    // `Draw` compares these to see whether the cut still holds.
    cutPoints = Points;
    cutWidth = Picture ? PictureWidth : 0;
    pieces.clear();
    std::vector<std::vector<Vec2>> triangles = Triangles(Points);
    if (cutWidth <= 0) {
        for (std::vector<Vec2>& triangle : triangles)
            pieces.push_back({std::move(triangle), {}});
        return;
    }
    constexpr float Rim = 0.1f; // more than a pixel: the small ones are rounded differently
    for (const std::vector<Vec2>& triangle : triangles)
        if (std::vector<Vec2> inner = Shrunk(triangle, Rim); !inner.empty())
            pieces.push_back({std::move(inner), {}});
    pieces.push_back({});
    // A page can't repeat a picture, so the ground is cut into pieces of one copy each; smaller ones where
    // its light changes from place to place.
    float height = cutWidth * Picture->Height / Picture->Width;
    // As many parts upwards as across, so they keep the picture's proportions. A width of 5 gives
    // lround(2.5) = 3 parts of 1.67 each.
    int parts = !lit.Tints.empty() ? std::max(1, int(std::lround(cutWidth / LightStep))) : 1;
    float across = cutWidth / float(parts), up = height / float(parts);
    for (const std::vector<Vec2>& triangle : triangles) {
        auto [left, right] = std::minmax({triangle[0].X, triangle[1].X, triangle[2].X});
        auto [near, far] = std::minmax({triangle[0].Y, triangle[1].Y, triangle[2].Y});
        // Cells count from the object's origin, not from the triangle, so the picture runs on
        // across the seams between triangles.
        for (int x = int(std::floor(left / across)); float(x) * across < right; ++x) {
            float from = float(x) * across;
            std::vector<Vec2> column =
                Beyond(Beyond(triangle, &Vec2::X, from, 1), &Vec2::X, from + across, -1);
            for (int y = int(std::floor(near / up)); float(y) * up < far && column.size() >= 3; ++y) {
                float below = float(y) * up;
                Piece piece;
                piece.Points = Beyond(Beyond(column, &Vec2::Y, below, 1), &Vec2::Y, below + up, -1);
                if (piece.Points.size() < 3)
                    continue;
                // Where this copy of the picture begins. Divided as floats, since whole numbers
                // round towards 0: with 3 parts, cell -1 belongs to copy -1, not 0.
                piece.Corner = {std::floor(float(x) / float(parts)) * cutWidth,
                                std::floor(float(y) / float(parts)) * height};
                pieces.push_back(std::move(piece));
            }
        }
    }
}

void GroundRenderer::Draw(DrawList& list, Color color) {
    if (Points.size() < 3)
        return;
    if (Points != cutPoints || cutWidth != (Picture ? PictureWidth : 0))
        CutUp();
    static std::vector<DrawList::Corner> corners;
    const Vec3 place = Object().Position();
    // With a picture, the pieces before the empty one can only hide. Without one there is no such
    // group, and painting starts at once.
    bool isPainted = !Picture;
    for (const Piece& piece : pieces) {
        if (piece.Points.empty()) {
            isPainted = true;
            continue;
        }
        float reach = 0;
        for (Vec2 at : piece.Points)
            reach = std::max(reach, Distance(at, piece.Points[0]));
        if (!list.Sees({piece.Points[0].X, 0, piece.Points[0].Y}, reach)) // as most of a large garden
            continue;
        corners.clear();
        for (Vec2 at : piece.Points) {
            DrawList::Corner& corner = corners.emplace_back(Vec3{at.X, 0, at.Y}, Vec2{}, color);
            if (!isPainted)
                continue;
            // The light map lies in the world and the corners are relative to the object, so its
            // position is added.
            corner.Tint = color * lit.At({place.X + at.X, place.Z + at.Y});
            if (!Picture)
                continue;
            float height = cutWidth * Picture->Height / Picture->Width;
            // How far into its copy the corner is: at 7, in a copy that begins at 5 and is 5 wide,
            // 0.4. Y is turned over for the picture, so the copy's lowest Y gets the end of
            // `Part`.
            Vec2 in = {(at.X - piece.Corner.X) / cutWidth, (at.Y - piece.Corner.Y) / height};
            corner.On = {Picture->Part.X + Picture->Part.Width * in.X,
                         Picture->Part.Y + Picture->Part.Height * (1 - in.Y)};
        }
        // The large pieces hide what is below only if the picture is solid all over; otherwise
        // they are passed over.
        if (!Picture)
            list.Polygon(nullptr, corners);
        else if (isPainted)
            list.Piece(*Picture, corners);
        else if (Picture->Solid.IsAll())
            list.Hide(corners);
    }
    if (BorderWidth <= 0)
        return;
    static std::vector<DrawList::Knot> knots;
    knots.clear();
    const Matrix& world = Object().ToWorld();
    for (std::size_t i = 0; i <= Points.size() + 1; ++i) { // a little over its beginning, for a closed corner
        Vec2 at = Points[i % Points.size()];
        knots.push_back({world.Point({at.X, 0, at.Y}), BorderWidth, list.Faded(BorderTint)});
    }
    list.Line(knots);
}

}
