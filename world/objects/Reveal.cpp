/*
 * Shows a share of a sprite or of ground shapes, and tells where the edge of that share runs. Show
 * keeps the untouched sprite and outlines when it first meets them and cuts afresh from these each
 * time, so the amount may rise or fall freely. A sprite is uncovered from its left, ground along
 * its depth or, with Outwards, in a growing near-circle.
 */
#include "world/objects/Reveal.h"

#include <algorithm>

namespace ORVO {

// What of the shape lies on the side of a line that the normal points away from.
static std::vector<Vec2> Within(const std::vector<Vec2>& shape, Vec2 onLine, Vec2 normal) {
    std::vector<Vec2> left;
    auto beyond = [&](Vec2 p) { return (p.X - onLine.X) * normal.X + (p.Y - onLine.Y) * normal.Y; };
    for (std::size_t i = 0; i < shape.size(); ++i) {
        Vec2 here = shape[i], next = shape[(i + 1) % shape.size()];
        float a = beyond(here), b = beyond(next);
        if (a <= 0)
            left.push_back(here);
        // The side crosses the line here. With a = -1 and b = 3 the new corner lies a quarter of
        // the way along; a and b are never equal here, so the division holds.
        if ((a <= 0) != (b <= 0))
            left.push_back(Mix(here, next, a / (a - b)));
    }
    return left;
}

// Needs at least one point, since both ends are dereferenced.
static std::pair<float, float> NearAndFar(const std::vector<Vec2>& points) {
    auto [near, far] =
        std::minmax_element(points.begin(), points.end(), [](Vec2 a, Vec2 b) { return a.Y < b.Y; });
    return {near->Y, far->Y};
}

void Reveal::Show(float amount) {
    if (auto* picture = Get<SpriteRenderer>()) {
        if (!whole)
            whole = picture->Picture;
        if (!whole)
            return;
        part = *whole;
        part.Part.Width *= amount;
        part.Drawn.Width *= amount;
        // While cut, the renderer points into this component; a full amount hands it the kept
        // sprite again.
        picture->Picture = amount < 1 ? &part : whole;
    }
    if (shapes.empty())
        for (auto* ground : Object().GetAllInChildren<GroundRenderer>())
            shapes.push_back({*ground, ground->Points, ground->BorderWidth});
    for (const Shape& shape : shapes) {
        std::vector<Vec2>& points = shape.Ground->Points;
        points = shape.Points;
        if (amount >= 1 || points.size() < 3)
            continue;
        if (!Outwards) {
            auto [near, far] = NearAndFar(shape.Points);
            points = Within(points, {0, Mix(near, far, amount)}, {0, 1});
            continue;
        }
        Vec3 middle = Object().WorldToLocal(Middle);
        Vec2 centre = {middle.X, middle.Z};
        float most = 0;
        for (Vec2 corner : shape.Points)
            most = std::max(most, Distance(corner, centre));
        // Forty straight cuts stand in for a circle. With the farthest corner 5 from the centre
        // and an amount of 0.4, each runs 2 away from it.
        constexpr int sides = 40;
        for (int i = 0; i < sides && points.size() >= 3; ++i) {
            float angle = 2 * Pi * float(i) / sides;
            Vec2 outwards = {std::cos(angle), std::sin(angle)};
            points = Within(points, centre + outwards * (most * amount), outwards);
        }
    }
}

Vec3 Reveal::EdgeAt(float amount) const {
    if (const auto* picture = Get<SpriteRenderer>(); picture && picture->Picture) {
        // The renderer may hold the narrowed copy by now, so the kept sprite is measured instead.
        const Sprite& drawn = whole ? *whole : *picture->Picture;
        float x = drawn.Drawn.X + drawn.Drawn.Width * amount - drawn.Pivot.X;
        float y = drawn.Drawn.Centre().Y - drawn.Pivot.Y;
        return Object().ToWorld().Point({x * drawn.Width * 0.01f, y * drawn.Height * 0.01f, 0});
    }
    for (const auto* ground : Object().GetAllInChildren<GroundRenderer>()) {
        const auto& points = shapes.empty() ? ground->Points : shapes[0].Points;
        auto [near, far] = NearAndFar(points);
        if (!Outwards)
            return Object().ToWorld().Point({0, 0, Mix(near, far, amount)});
    }
    return Outwards ? Middle : Object().Position();
}

}
