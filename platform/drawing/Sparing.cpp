#include "platform/drawing/DrawList.h"
#include "platform/drawing/Texture.h"

#include <cmath>

// A frame costs what its pixels cost, so those are spared that nobody sees: what lies behind something solid,
// where a picture is empty, and beside the screen. Whoever draws need not think of it: the atlas knows it of
// each picture.
namespace ORVO {

// Of what is smaller, sparing pixels costs more than painting them.
bool DrawList::IsLarge(std::span<const Vertex> shape) const {
    float area = 0;
    Vec2 last = OnScreen(shape.back().Place);
    for (const Vertex& corner : shape) {
        Vec2 here = OnScreen(corner.Place);
        area += last.X * here.Y - last.Y * here.X;
        last = here;
    }
    return std::abs(area) / 2 > 3000;
}

// Whether all of it lies beside the picture. Its page need not be on the card, which counts in a large
// garden.
bool DrawList::IsOutside(std::span<const Vertex> shape) const {
    Vec2 reach = middle * pixel;
    int left = 0, right = 0, below = 0, above = 0; // so many corners lie there
    for (const Vertex& corner : shape) {
        float away = isPerspective ? Vec3::Dot(corner.Place, eye.AxisZ) : 1;
        float x = Vec3::Dot(corner.Place, eye.AxisX), y = Vec3::Dot(corner.Place, eye.AxisY);
        left += x < -reach.X * away;
        right += x > reach.X * away;
        below += y < -reach.Y * away;
        above += y > reach.Y * away;
    }
    return std::max({left, right, below, above}) == int(shape.size());
}

bool DrawList::Sees(Vec3 at, float around) const {
    Vec3 fromEye = place.Point(at);
    around *= std::max({place.AxisX.Length(), place.AxisY.Length(), place.AxisZ.Length()});
    Vec2 reach = middle * pixel;
    float away = isPerspective ? Vec3::Dot(fromEye, eye.AxisZ) : 1;
    auto isNear = [&](Vec3 axis, float side) {
        return std::abs(Vec3::Dot(fromEye, axis)) <= side * away + around * (1 + side);
    };
    return isNear(eye.AxisX, reach.X) && isNear(eye.AxisY, reach.Y);
}

// --- Behind something solid ---

// Nothing that was listed before can be seen through this shape.
void DrawList::Hide(std::span<const Vertex> shape) {
    auto isSolid = [](const Vertex& corner) { return corner.Tint >> 24 == 255; };
    if (indices.empty() || mode != Mode::Paint || hand || !std::all_of(shape.begin(), shape.end(), isSolid) ||
        !IsLarge(shape))
        return;
    ++hidingShapes;
    mode = Mode::Hide;
    Add(nullptr, shape);
    mode = Mode::Paint;
}

// What of the seen part hides all below it, when a pixel of the page takes so many on the screen. The rim of
// what is solid is mixed with what lies beside it, on the page's smaller copies all the more. Where the
// picture ends or was cut, a pixel less is enough.
Sprite::Edges DrawList::SolidPart(const Sprite& picture, const Sprite::Edges& seen, float scale) {
    const Sprite::Edges& solid = picture.Solid;
    const Box& drawn = picture.Drawn;
    float x = drawn.Width / (picture.Part.Width * float(picture.Page->Width)); // of a pixel of the page
    float y = drawn.Height / (picture.Part.Height * float(picture.Page->Height));
    float pixel = 1 / scale, rim = scale > 0.8f ? 2.5f : 1 + 2.2f * pixel;
    auto inside = [&](float solidEdge, float end, float seenEdge, float step) {
        float cut = seenEdge + pixel * step;
        if (scale > 0.4f && std::abs(solidEdge - end) < std::abs(step) / 2)
            return cut;
        float whole = solidEdge + rim * step;
        return step > 0 ? std::max(whole, cut) : std::min(whole, cut);
    };
    return {inside(solid.Left, drawn.X, seen.Left, x), inside(solid.Bottom, drawn.Y, seen.Bottom, y),
            inside(solid.Right, drawn.X + drawn.Width, seen.Right, -x),
            inside(solid.Top, drawn.Y + drawn.Height, seen.Top, -y)};
}

// --- Below what dims the whole screen ---

// Instead of painting every pixel once more, all that lies below is painted in the colours that it then has.
bool DrawList::AddVeil(std::span<const Vertex> shape) {
    const std::uint32_t tint = shape.front().Tint;
    auto part = [&](int shift) { return float(tint >> shift & 255) / 255; };
    const Color over = {part(0), part(8), part(16), part(24)};
    if (!allowsVeils || mode != Mode::Paint || !clip.empty() || hand || grey || flash || over.A <= 0 ||
        over.A >= 1 || shape.size() != 4 || !StandsUpright())
        return false;
    Vec2 least = middle, most = middle;
    for (const Vertex& corner : shape) {
        if (corner.Tint != tint)
            return false;
        Vec2 at = OnScreen(corner.Place);
        least = {std::min(least.X, at.X), std::min(least.Y, at.Y)};
        most = {std::max(most.X, at.X), std::max(most.Y, at.Y)};
    }
    constexpr float Edge = 0.4f; // the middle of the outermost pixels is covered
    if (std::max(least.X, least.Y) > Edge || most.X < 2 * middle.X - Edge || most.Y < 2 * middle.Y - Edge)
        return false;
    auto cover = [&](Color& below) {
        float left = 1 - over.A;
        below = {over.R + below.R * left, over.G + below.G * left, over.B + below.B * left,
                 over.A + below.A * left};
    };
    cover(veil);
    for (Batch& batch : batches)
        cover(batch.Veil);
    return true;
}

// --- Where a picture is empty ---

// Whether pictures have their edges along the rows of pixels.
bool DrawList::StandsUpright() const {
    auto isAlong = [](Vec3 way, Vec3 axis) {
        Vec3 beside = way - axis * Vec3::Dot(way, axis);
        return Vec3::Dot(beside, beside) < 1e-10f * Vec3::Dot(way, way);
    };
    return isAlong(place.AxisX, eye.AxisX) && isAlong(place.AxisY, eye.AxisY);
}

// The place nearest to `cut`, from `first` to `last`, that lies between two pixels. On the screen these two
// are at `start` and `end`.
static float BetweenPixels(float cut, float first, float last, float start, float end) {
    if (cut <= first || cut >= last)
        return cut <= first ? first : last;
    float pixels = (end - start) / (last - first);
    return std::clamp(first + (std::round(start + (cut - first) * pixels) - start) / pixels, first, last);
}

// The pieces in which the seen part is painted. Two of them meet between pixels, or what they share would be
// torn or painted twice.
std::span<const Sprite::Edges> DrawList::InkedParts(const Sprite& picture, const Sprite::Edges& seen,
                                                    float scale, std::span<const Vertex> whole) {
    parts.clear();
    // Smaller copies of the page are not as empty.
    if (picture.Inked.empty() || scale < 0.4f || !StandsUpright()) {
        parts.push_back(seen);
        return parts;
    }
    Vec2 from = OnScreen(whole[0].Place), to = OnScreen(whole[2].Place);
    for (const Sprite::Edges& inked : picture.Inked) {
        Sprite::Edges part = {BetweenPixels(inked.Left, seen.Left, seen.Right, from.X, to.X),
                              BetweenPixels(inked.Bottom, seen.Bottom, seen.Top, from.Y, to.Y),
                              BetweenPixels(inked.Right, seen.Left, seen.Right, from.X, to.X),
                              BetweenPixels(inked.Top, seen.Bottom, seen.Top, from.Y, to.Y)};
        if (!part.IsEmpty())
            parts.push_back(part);
    }
    return parts;
}

// --- Without the smaller copies of a page ---

// The card looks at them as soon as a pixel of the screen covers 1.4 of the page's.
bool DrawList::Shrinks(const Texture& page, std::span<const Vertex> shape) const {
    auto from = [&](int corner) {
        Vec2 way = shape[corner].On - shape[0].On;
        return Vec2{way.X * float(page.Width), way.Y * float(page.Height)} * page.Detail;
    };
    Vec2 start = OnScreen(shape[0].Place);
    for (int i = 2; i < int(shape.size()); ++i) {
        Vec2 a = OnScreen(shape[i - 1].Place) - start, b = OnScreen(shape[i].Place) - start;
        Vec2 pageA = from(i - 1), pageB = from(i);
        Vec2 across = pageA * b.Y - pageB * a.Y, up = pageB * a.X - pageA * b.X;
        float area = (a.X * b.Y - a.Y * b.X) * 1.3f;
        if (std::max(across.Length(), up.Length()) > std::abs(area))
            return true;
    }
    return false;
}

}
