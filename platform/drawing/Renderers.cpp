/*
 * Turns pictures, lines and trails of the scene into calls on a `DrawList`. Sprites and interface
 * images first work out a target rectangle in their own coordinates, then either draw it directly
 * or pass it on to the functions of Shapes. A trail works over several frames: enabling it picks
 * the space its points are kept in, updates age and add points, and drawing turns them into knots.
 */
#include "platform/Engine.h"
#include "platform/drawing/Shapes.h"
#include "platform/drawing/Space.h"

#include <algorithm>

namespace ORVO {

// --- Sprites ---

void SpriteRenderer::Draw(DrawList& list, Color color) {
    if (!Picture)
        return;
    constexpr float unit = 0.01f; // of a pixel
    Vec2 size = Shape == Mode::Simple || Size == Vec2() ? Vec2{Picture->Width, Picture->Height} * unit : Size;
    // The pivot is a fraction of the size and lands on the origin: with 0.5 and a width of 2 the
    // target runs from -1 to 1. A flip therefore mirrors about the pivot, not about the middle of
    // the picture.
    Box target = {-Picture->Pivot.X * size.X, -Picture->Pivot.Y * size.Y, size.X, size.Y};
    if (FlipX || FlipY) {
        Matrix place = list.Place();
        place.AxisX = place.AxisX * (FlipX ? -1.0f : 1.0f);
        place.AxisY = place.AxisY * (FlipY ? -1.0f : 1.0f);
        list.SetPlace(place);
    }
    switch (Shape) {
    case Mode::Simple: list.Picture(*Picture, target, color); break;
    case Mode::Sliced: DrawSliced(list, *Picture, target, unit, color); break;
    case Mode::Tiled: DrawTiled(list, *Picture, target, unit, color); break;
    }
}

// --- Images of the interface ---

void Image::Draw(DrawList& list, Color color) {
    const UiRect* rect = Object().Rect();
    if (!rect)
        return;
    Box target = rect->LocalEdges();
    if (target.Width <= 0 || target.Height <= 0)
        return;
    if (KeepAspect && Picture) {
        // The smaller ratio lets both sides fit: a picture of 100 by 50 in a target of 100 by 100
        // gets scale 1 and stands in the middle, 25 above the lower edge.
        float scale = std::min(target.Width / Picture->Width, target.Height / Picture->Height);
        Vec2 size = {Picture->Width * scale, Picture->Height * scale}, middle = target.Centre();
        target = {middle.X - size.X / 2, middle.Y - size.Y / 2, size.X, size.Y};
    }
    float fill = Clamp01(Fill);
    // Cuts the target and the picture by the same share, so a partly filled image is cropped and
    // not squeezed.
    auto part = [&](float across, float up) {
        Box filled = {target.X, target.Y, target.Width * across, target.Height * up};
        if (!Picture)
            list.Rectangle(filled, color);
        else if (across > 0 && up > 0)
            list.Picture(*Picture, filled, color, {0, 0, across, up});
    };
    // Without a picture the modes before Horizontal become Plain. This depends on the order of the
    // enumerators: a mode that dereferences `Picture` has to stand before Horizontal.
    switch (Picture || Shape >= Mode::Horizontal ? Shape : Mode::Plain) {
    case Mode::Plain: part(1, 1); break;
    case Mode::Sliced: DrawSliced(list, *Picture, target, 1, color); break;
    case Mode::Tiled: DrawTiled(list, *Picture, target, 1, color); break;
    case Mode::Beams: DrawBeams(list, *Picture, target, Image::BeamCount, color); break;
    case Mode::Horizontal: part(fill, 1); break;
    case Mode::Vertical: part(1, fill); break;
    case Mode::Radial: DrawSector(list, Picture, target, fill, color); break;
    }
}

// --- Lines and trails ---

void LineRenderer::Draw(DrawList& list, Color color) {
    DrawList::Knot knots[] = {{From, Width, color}, {To, Width, list.Faded(EndTint)}};
    list.Line(knots);
}

void TrailRenderer::OnEnable() {
    space = SpaceOf(*this);
    // Points kept from before may have been measured in another space.
    Clear();
}

void TrailRenderer::OnUpdate() {
    for (Point& point : points)
        point.Age += Time::Frame();
    std::erase_if(points, [&](const Point& point) { return point.Age > Lasts; });
    Vec3 here = space ? space->WorldToLocal(Object().Position()) : Object().Position();
    // Standing still it adds nothing, so that the last of it can fade.
    if (points.empty() || !(points.back().Place == here))
        points.push_back({here, 0});
}

void TrailRenderer::Draw(DrawList& list, Color color) {
    if (points.size() < 2)
        return;
    // Kept between calls to reuse its memory, so it has to be cleared first.
    static std::vector<DrawList::Knot> knots;
    knots.clear();
    float scale = Object().WorldScale().X;
    for (const Point& point : points) {
        // With `Lasts` 2, a point of age 0.5 gives 0.25: three quarters of the width are left, and
        // a quarter of the way to the end tint is done.
        float gone = Clamp01(point.Age / Lasts);
        knots.push_back({space ? space->ToWorld().Point(point.Place) : point.Place,
                         Width * scale * (1 - gone), Mix(color, list.Faded(EndTint), gone)});
    }
    // What it follows has moved on since then.
    knots.push_back({Object().Position(), Width * scale, color});
    list.Line(knots, true);
}

}
