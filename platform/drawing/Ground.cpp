#include "platform/drawing/DrawList.h"

#include <algorithm>

namespace ORVO {

namespace {

float Turn(Vec2 a, Vec2 b, Vec2 c) { return (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X); }

// Takes one ear after another off a shape that may have dents.
std::vector<std::vector<Vec2>> Triangles(std::vector<Vec2> points) {
    float area = 0;
    for (std::size_t i = 0; i < points.size(); ++i)
        area += Turn({}, points[i], points[(i + 1) % points.size()]);
    if (area < 0)
        std::reverse(points.begin(), points.end());
    std::vector<std::vector<Vec2>> triangles;
    auto isEar = [&](Vec2 a, Vec2 b, Vec2 c) {
        if (Turn(a, b, c) <= 0)
            return false;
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
        float inside = (here.*axis - line) * sign, nextInside = (next.*axis - line) * sign;
        if (inside >= 0)
            left.push_back(here);
        if ((inside >= 0) != (nextInside >= 0))
            left.push_back(Mix(here, next, inside / (inside - nextInside)));
    }
    return left;
}

}

void GroundRenderer::CutUp() {
    cutPoints = Points;
    cutWidth = Picture ? PictureWidth : 0;
    pieces.clear();
    for (std::vector<Vec2>& triangle : Triangles(Points)) {
        if (cutWidth <= 0) {
            pieces.push_back({std::move(triangle), {}});
            continue;
        }
        // A page can't repeat a picture, so the ground is cut into pieces of one copy each.
        float height = cutWidth * Picture->Height / Picture->Width;
        auto [left, right] = std::minmax({triangle[0].X, triangle[1].X, triangle[2].X});
        auto [near, far] = std::minmax({triangle[0].Y, triangle[1].Y, triangle[2].Y});
        for (float x = std::floor(left / cutWidth) * cutWidth; x < right; x += cutWidth) {
            std::vector<Vec2> column = Beyond(Beyond(triangle, &Vec2::X, x, 1), &Vec2::X, x + cutWidth, -1);
            for (float y = std::floor(near / height) * height; y < far && column.size() >= 3; y += height) {
                std::vector<Vec2> piece = Beyond(Beyond(column, &Vec2::Y, y, 1), &Vec2::Y, y + height, -1);
                if (piece.size() >= 3)
                    pieces.push_back({std::move(piece), {x, y}});
            }
        }
    }
}

void GroundRenderer::Draw(DrawList& list, Color color) {
    if (Points.size() < 3)
        return;
    if (Points != cutPoints || cutWidth != (Picture ? PictureWidth : 0))
        CutUp();
    DrawList::Corner corners[12];
    for (const Piece& piece : pieces) {
        std::size_t count = std::min(piece.Points.size(), std::size(corners));
        for (std::size_t i = 0; i < count; ++i) {
            Vec2 at = piece.Points[i];
            corners[i] = {{at.X, 0, at.Y}, {}, color};
            if (Picture) {
                float height = cutWidth * Picture->Height / Picture->Width;
                Vec2 in = {(at.X - piece.Corner.X) / cutWidth, (at.Y - piece.Corner.Y) / height};
                corners[i].On = {Picture->Part.X + Picture->Part.Width * in.X,
                                 Picture->Part.Y + Picture->Part.Height * (1 - in.Y)};
            }
        }
        list.Polygon(Picture, std::span(corners, count));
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

void FacesCamera::OnLateUpdate() {
    const Camera* camera = Camera::Main();
    if (!camera)
        return;
    Quat turned = camera->Object().Rotation(), now = Object().Rotation();
    if (turned.X != now.X || turned.Y != now.Y || turned.Z != now.Z || turned.W != now.W)
        Object().SetRotation(turned);
}

}
