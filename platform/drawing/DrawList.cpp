/*
 * Collects the shapes of one picture as triangles, with places counted from the eye, and groups
 * them into batches that can be painted in one go. `Clear` starts a picture; after that the
 * material, `place`, clip and mode hold for whatever is added until they are changed. Shapes
 * become vertices and go through `Add`, which drops what can't be seen and cuts the rest, to
 * `AddWhole`. There, what is painted joins a batch in `indices`, while what only hides goes to
 * `hiding`. The order of calls is the order of painting, so only the last batch can be joined.
 */
#include "platform/drawing/DrawList.h"

#include "platform/drawing/Texture.h"

#include <algorithm>
#include <array>

namespace ORVO {

// Rounded to the nearest: 0.5 becomes 127.5 + 0.5 = 128.
static std::uint8_t Byte(float value) { return std::uint8_t(Clamp01(value) * 255 + 0.5f); }

void DrawList::Clear(const Matrix& camera, float reach, Vec2 pixels, bool perspective) {
    vertices.clear();
    indices.clear();
    hiding.clear();
    hidingShapes = 0;
    batches.clear();
    allowsVeils = false;
    veil = {0, 0, 0, 0};
    // No number of batches is ever this large, so `JoinBatch` may join any until it is set anew.
    spared = std::size_t(-1);
    eye = camera;
    // The size of a pixel in the world, in perspective at distance 1. A reach of 5 on 1000 pixels
    // of height makes 10 / 1000 = 0.01.
    pixel = 2 * reach / pixels.Y;
    middle = pixels * 0.5f;
    isPerspective = perspective;
    clip = {};
    mode = Mode::Paint;
    lamps.Collect();
    SetMaterial(nullptr);
}

void DrawList::SetMaterial(const Material* material) {
    // Everything is set back first, so nothing of the last material stays, also when there is
    // none.
    additive = isInWorld = false;
    grey = flash = 0;
    materialTint = light = {};
    if (!material)
        return;
    additive = material->Kind == Material::Look::Additive;
    grey = material->Kind == Material::Look::Grey ? 255 : 0;
    flash = Byte(material->Get("_FlashAmount"));
    materialTint = material->GetColor("_Color");
    isInWorld = material->Kind == Material::Look::World;
    if (isInWorld)
        light = AmbientColor();
}

constexpr float NearestSeen = 0.01f; // that a perspective camera sees anything

// Grows with the distance in perspective: 0.001 at distance 1 is 0.01 at distance 10. Held at the
// nearest distance, it doesn't reach zero or turn negative behind the eye, which `OnScreen` needs
// for its division.
float DrawList::PixelAt(Vec3 fromEye) const {
    return isPerspective ? pixel * std::max(NearestSeen, Vec3::Dot(fromEye, eye.AxisZ)) : pixel;
}

bool DrawList::IsBehind(Vec3 fromEye) const {
    return isPerspective && Vec3::Dot(fromEye, eye.AxisZ) < NearestSeen;
}

Vec2 DrawList::OnScreen(Vec3 fromEye) const {
    return middle +
           Vec2{Vec3::Dot(fromEye, eye.AxisX), Vec3::Dot(fromEye, eye.AxisY)} * (1 / PixelAt(fromEye));
}

// Two planes that stand on the screen as an upright and a level line; their inner sides are to the
// right and above. In perspective they go through the eye and lean with the distance from the
// middle, otherwise they are moved sideways.
std::pair<DrawList::Plane, DrawList::Plane> DrawList::LinesAt(float x, float y) const {
    auto line = [&](Vec3 axis, float fromMiddle) {
        return isPerspective ? Plane{{}, axis - eye.AxisZ * (fromMiddle * pixel)}
                             : Plane{axis * (fromMiddle * pixel), axis};
    };
    return {line(eye.AxisX, x - middle.X), line(eye.AxisY, y - middle.Y)};
}

void DrawList::Face(Vec3 world, float size, float degrees) {
    float angle = degrees * Pi / 180, x = std::cos(angle) * size, y = std::sin(angle) * size;
    // Turned against the clock as the camera sees it: at 90 degrees the shape's X points up and
    // its Y to the left.
    place = {eye.AxisX * x + eye.AxisY * y, eye.AxisY * x - eye.AxisX * y, eye.AxisZ * size,
             world - eye.Origin};
}

// Colours are multiplied by their alpha beforehand. Half-transparent white, with nothing tinting
// it, gives 128 in all four bytes; when additive, the alpha is 0, so it adds light and covers
// nothing.
std::uint32_t DrawList::Pack(Color color, Color light) const {
    color = color * materialTint * light;
    float alpha = Clamp01(color.A);
    return std::uint32_t(Byte(color.R * alpha)) | std::uint32_t(Byte(color.G * alpha)) << 8 |
           std::uint32_t(Byte(color.B * alpha)) << 16 | std::uint32_t(additive ? 0 : Byte(alpha)) << 24;
}

// The alpha of the lamplight tells how far it takes the place of the surrounding light. The result
// keeps the alpha of `light`, so lamps don't make anything more or less transparent.
Color DrawList::LightAt(Vec3 fromEye) const {
    const Color lamp = lamps.At(fromEye + eye.Origin, eye.AxisY);
    return Mix(light, lamp.WithAlpha(light.A), lamp.A);
}

// Plain corners are marked with 255 in a byte of their own, so they can go into a batch that has a
// page.
DrawList::Vertex DrawList::Make(const Corner& corner, bool plain) const {
    return {place.Point(corner.Place),     corner.On, Pack(corner.Tint), grey, flash,
            std::uint8_t(plain ? 255 : 0), 0};
}

// --- Shapes ---

void DrawList::Picture(const Sprite& picture, const Box& target, Color color, const Box& part) {
    // Only a part of the picture has pixels; the rest is empty and was left out of its page.
    // Its smooth rim can reach a pixel over the edge.
    const Box& drawn = picture.Drawn;
    // An edge that isn't cut keeps the rim, even a little outside of 0 to 1. With a rim at -0.01,
    // a part from 0 starts at -0.01, and one from 0.25 at 0.25.
    auto first = [](float cut, float rim) { return cut > 0 ? std::max(cut, rim) : rim; };
    auto last = [](float cut, float rim) { return cut < 1 ? std::min(cut, rim) : rim; };
    Sprite::Edges seen = {first(part.X, drawn.X), first(part.Y, drawn.Y),
                          last(part.X + part.Width, drawn.X + drawn.Width),
                          last(part.Y + part.Height, drawn.Y + drawn.Height)};
    // A clear picture paints nothing, but in the other modes its shape still counts.
    if (seen.IsEmpty() || (color.A <= 0 && mode == Mode::Paint))
        return;
    const std::uint32_t unlit = Pack(color);
    // The part is stretched over the whole target: half a picture on a target 2 wide makes 4 units
    // for a full width.
    float scaleX = target.Width / part.Width, scaleY = target.Height / part.Height;
    auto across = [&](float x) { return target.X + (x - part.X) * scaleX; };
    auto up = [&](float y) { return target.Y + (y - part.Y) * scaleY; };
    Vec3 origin = place.Point({across(seen.Left), up(seen.Bottom)});
    const Vec3 toMiddle =
        place.Point({across((seen.Left + seen.Right) / 2), up((seen.Bottom + seen.Top) / 2)}) - origin;
    // Asked once, with a circle from the middle through a corner. Where no lamp reaches it, all
    // corners share one colour and none has to be lit by itself.
    const bool isLit =
        isInWorld && lamps.Reaches(origin + toMiddle + eye.Origin, toMiddle.Length(), eye.AxisY);
    auto corner = [&](float x, float y) {
        // Rows of a page count from the top.
        const Vec3 at =
            origin + place.AxisY * (up(y) - up(seen.Bottom)) + place.AxisX * (across(x) - across(seen.Left));
        return Vertex{at,
                      {picture.Part.X + picture.Part.Width * (x - drawn.X) / drawn.Width,
                       picture.Part.Y + picture.Part.Height * (1 - (y - drawn.Y) / drawn.Height)},
                      isLit ? Pack(color, LightAt(at)) : unlit,
                      grey,
                      flash,
                      0,
                      0};
    };
    // From the lower left corner up and around with the clock. The steps below count on it: corner
    // 1 lies above corner 0, and corner 3 beside it.
    auto piece = [&](const Sprite::Edges& edges) {
        return std::array{corner(edges.Left, edges.Bottom), corner(edges.Left, edges.Top),
                          corner(edges.Right, edges.Top), corner(edges.Right, edges.Bottom)};
    };
    std::array whole = piece(seen);
    // Something small isn't worth splitting: it goes in whole and hides nothing.
    if (mode != Mode::Paint || !IsLarge(whole))
        return Add(picture.Page, whole);
    float scale = ScaleOf(*picture.Page, whole);
    // Before the painting, since painted corners take their `Above` from the hiding shapes so far.
    // The other way round, the picture would lie beneath its own solid part.
    if (Sprite::Edges solid = SolidPart(picture, seen, scale); !solid.IsEmpty())
        Hide(piece(solid));
    for (const Sprite::Edges& inked : InkedParts(picture, seen, scale, whole)) {
        std::array corners = piece(inked);
        // Lamplight fades on its way across something large.
        constexpr float Step = 1.2f; // units
        // 3 units across make 3 / 1.2 = 2.5, so 3 steps. Unlit, one piece is enough.
        auto steps = [&](int to) {
            return isLit ? int(std::ceil(Distance(corners[0].Place, corners[to].Place) / Step)) : 1;
        };
        const int columns = steps(3), rows = steps(1);
        auto at = [](float from, float to, int i, int count) {
            return Mix(from, to, float(i) / float(count));
        };
        // Neighbours compute their common edge from the same numbers, so no gap opens between
        // them.
        for (int x = 0; x < columns; ++x)
            for (int y = 0; y < rows; ++y)
                Add(picture.Page,
                    piece({at(inked.Left, inked.Right, x, columns), at(inked.Bottom, inked.Top, y, rows),
                           at(inked.Left, inked.Right, x + 1, columns),
                           at(inked.Bottom, inked.Top, y + 1, rows)}));
    }
}

void DrawList::Rectangle(const Box& target, Color color) {
    float right = target.X + target.Width, top = target.Y + target.Height;
    std::array<Corner, 4> corners = {{{{target.X, target.Y}, {}, color},
                                      {{target.X, top}, {}, color},
                                      {{right, top}, {}, color},
                                      {{right, target.Y}, {}, color}}};
    Polygon(nullptr, corners);
}

// The result lies in `made` and holds only until the next call.
std::span<const DrawList::Vertex> DrawList::Make(std::span<const Corner> corners, bool plain) {
    made.clear();
    for (const Corner& corner : corners)
        made.push_back(Make(corner, plain));
    return made;
}

void DrawList::Polygon(const Sprite* picture, std::span<const Corner> corners) {
    if (corners.size() < 3)
        return;
    std::span shape = Make(corners, !picture);
    // What is taken as a veil belongs to a batch as a whole and needs no triangles.
    if (!picture && AddVeil(shape))
        return;
    // A picture with holes mustn't hide, or what shows through them would be left out. As in
    // `Picture`, hiding comes before painting.
    if (!picture || picture->Solid.IsAll())
        Hide(shape);
    Add(picture ? picture->Page : nullptr, shape);
}

void DrawList::Hide(std::span<const Corner> corners) { Hide(Make(corners, true)); }

// Needs at least three corners, since `AddWhole` counts two triangles less than corners. Unlike
// `Polygon`, it hides nothing.
void DrawList::Piece(const Sprite& picture, std::span<const Corner> corners) {
    Add(picture.Page, Make(corners, false));
}

void DrawList::Glyph(const Texture& page, std::span<const Corner, 4> corners, int edge, int softness) {
    std::array<Vertex, 4> made;
    for (int i = 0; i < 4; ++i) {
        made[i] = Make(corners[i], false);
        // An edge of 0 makes `JoinBatch` treat the glyph like a picture, without looks of its own
        // and with its scale measured.
        made[i].Edge = std::uint8_t(std::clamp(edge, 0, 255));
        made[i].Softness = std::uint8_t(std::clamp(softness, 0, 255));
    }
    Add(&page, made);
}

void DrawList::Line(std::span<const Knot> knots, bool soft) {
    // Across: a rim that fades over a pixel, the line itself, and the other rim.
    struct Across {
        Vec3 Places[4];
        std::uint32_t Clear, Full;
    };
    Across last;
    for (std::size_t i = 0; i < knots.size(); ++i) {
        const Knot& knot = knots[i];
        // At a knot between two others the direction goes from the one before to the one after, so
        // both stretches meet in the same places. At the ends it is that of the only stretch.
        Vec3 along = knots[std::min(i + 1, knots.size() - 1)].Place - knots[i ? i - 1 : 0].Place;
        Vec3 side = Vec3::Cross(along, eye.AxisZ).Normalised(), at = knot.Place - eye.Origin;
        // A line thinner than a pixel is a fainter one.
        float pixel = PixelAt(at), half = knot.Width / 2;
        float rim = soft ? std::max(pixel, half) : pixel, core = soft ? 0 : std::max(0.0f, half - rim / 2);
        // A quarter of a pixel wide is painted with a quarter of the alpha.
        float strength = pixel > 0 ? std::min(1.0f, knot.Width / pixel) : 1;
        Across across = {
            {at - side * (core + rim), at - side * core, at + side * core, at + side * (core + rim)},
            0,
            Pack(knot.Tint.WithAlpha(knot.Tint.A * strength))};
        // The first knot has nothing to be joined with. A soft line skips the middle strip, which
        // has no width.
        for (int strip = 0; i && strip < 3; strip += soft ? 2 : 1) {
            auto vertex = [&](const Across& of, int place) {
                return Vertex{
                    of.Places[place], {}, place == 0 || place == 3 ? of.Clear : of.Full, grey, flash, 255, 0};
            };
            Add(nullptr, std::array{vertex(last, strip), vertex(last, strip + 1), vertex(across, strip + 1),
                                    vertex(across, strip)});
        }
        last = across;
    }
}

// --- Triangles ---

// What is stretched one way only is as sharp as it is the other way. Two edges tell both.
float DrawList::ScaleOf(const Texture& page, std::span<const Vertex> corners) const {
    // Pixels of the screen for one of the page, below 1 when the picture shrinks. If 100 page
    // pixels cover one unit and a screen pixel is 0.02 units, it is 0.01 / 0.02 = 0.5. An edge
    // that stands still on the page tells nothing and is passed over; the nearest corner decides
    // the size of a pixel.
    float least = 1e18f;
    for (int i : {0, 1}) {
        const Vertex &here = corners[i], &next = corners[i + 1];
        float x = (next.On.X - here.On.X) * float(page.Width),
              y = (next.On.Y - here.On.Y) * float(page.Height);
        Vec3 along = next.Place - here.Place;
        if (float squared = x * x + y * y; squared > 1e-4f)
            least = std::min(least, Vec3::Dot(along, along) / squared);
    }
    float pixelThere = PixelAt(corners[0].Place);
    for (const Vertex& corner : corners.subspan(1))
        pixelThere = std::min(pixelThere, PixelAt(corner.Place));
    return std::sqrt(least) / pixelThere;
}

void DrawList::AddWhole(const Texture* page, std::span<const Vertex> corners) {
    std::uint32_t first = std::uint32_t(vertices.size());
    vertices.insert(vertices.end(), corners.begin(), corners.end());
    // Painted shapes lie half a step above the hiding ones counted so far: after two they get 2.5,
    // which shows over 2 but not over 3.
    for (Vertex& corner : std::span(vertices).subspan(first))
        corner.Above = float(hidingShapes) + (mode == Mode::Hide ? 0 : 0.5f);
    std::vector<std::uint32_t>& triangles = mode == Mode::Hide ? hiding : indices;
    // Must come before the indices are added, as a new batch begins at their present end. Four
    // corners make two triangles, so 6 indices.
    if (mode != Mode::Hide)
        JoinBatch(page, corners).Count += 3 * (int(corners.size()) - 2);
    // A fan around the first corner: four from 10 on give 10, 11, 12 and 10, 12, 13. `Changes`
    // tells hiding shapes apart by that common corner.
    for (std::uint32_t i = 2; i < corners.size(); ++i)
        triangles.insert(triangles.end(), {first, first + i - 1, first + i});
}

DrawList::Batch& DrawList::JoinBatch(const Texture* page, std::span<const Vertex> corners) {
    const Vertex& one = corners.front();
    bool looks = one.Grey || one.Flash || one.Edge, isText = page && page->HoldsGlyphs();
    bool shrinks = page && !isText && Shrinks(*page, corners);
    auto joins = [&](const Batch& last) {
        if (last.Blending != mode || last.HasLooks != looks || last.Veil.A > 0)
            return false;
        // What is plain needs no page and goes along with any, but for those of glyphs.
        if (!page || !last.Page)
            return !isText && !(last.Page && last.Page->HoldsGlyphs());
        // A large one that doesn't shrink is painted faster without those that do.
        return last.Page == page && (last.Shrinks == shrinks || (last.Shrinks && !IsLarge(corners)));
    };
    // A batch further back can't be joined, even with the same page, or the shape would slip
    // beneath what was painted since. `spared` closes the last one.
    if (batches.empty() || batches.size() == spared || !joins(batches.back()))
        batches.push_back({page, mode, int(indices.size()), 0, looks, false, 0});
    Batch& batch = batches.back();
    if (!page)
        return batch;
    // A batch of plain shapes takes over the page of the first picture that joins it.
    batch.Page = page;
    batch.Shrinks = batch.Shrinks || shrinks;
    // Keeps the largest scale among its pictures. From 1 on nothing needs measuring any more.
    if (!one.Edge && batch.Scale < 1)
        batch.Scale = std::max(batch.Scale, ScaleOf(*page, corners));
    return batch;
}

// Each of the four bytes by itself, rounded to the nearest.
static std::uint32_t MixBytes(std::uint32_t a, std::uint32_t b, float t) {
    std::uint32_t mixed = 0;
    for (int shift = 0; shift < 32; shift += 8)
        mixed |= std::uint32_t(Mix(float(a >> shift & 255), float(b >> shift & 255), t) + 0.5f) << shift;
    return mixed;
}

// What is left of a shape on the inner side of a plane.
static std::size_t Cut(std::span<const DrawList::Vertex> shape, const DrawList::Plane& plane,
                       std::span<DrawList::Vertex> left) {
    std::size_t kept = 0;
    auto depth = [&](const DrawList::Vertex& vertex) {
        return Vec3::Dot(vertex.Place - plane.At, plane.Inside);
    };
    // A corner can leave two behind, itself and a cut, so it stops while there is still room for
    // both.
    for (std::size_t i = 0; i < shape.size() && kept + 2 <= left.size(); ++i) {
        const DrawList::Vertex &here = shape[i], &next = shape[(i + 1) % shape.size()];
        float inside = depth(here), nextInside = depth(next);
        if (inside >= 0)
            left[kept++] = here;
        if ((inside >= 0) == (nextInside >= 0))
            continue;
        // The depths have different signs here, so this isn't divided by zero. With 3 inside and 1
        // outside, the cut lies at 3 / 4 of the way.
        float t = inside / (inside - nextInside);
        // Copied whole first, so that grey, flash and the like stay; only place, page and colour
        // change along an edge.
        DrawList::Vertex& cut = left[kept++] = here;
        cut.Place = Mix(here.Place, next.Place, t);
        cut.On = Mix(here.On, next.On, t);
        cut.Tint = MixBytes(here.Tint, next.Tint, t);
    }
    return kept;
}

void DrawList::Add(const Texture* page, std::span<const Vertex> corners) {
    // What adds no colour and takes none away leaves the picture as it is.
    bool isClear =
        std::all_of(corners.begin(), corners.end(), [](const Vertex& corner) { return corner.Tint == 0; });
    // Only painting can skip what is clear: a hiding shape counts by where it lies, whatever its
    // colour.
    if ((isClear && mode == Mode::Paint) || IsOutside(corners))
        return;
    if (clip.empty() && !hand)
        AddWhole(page, corners);
    else
        AddCut(page, corners);
}

void DrawList::AddCut(const Texture* page, std::span<const Vertex> corners) {
    // Used in turn: `corners` looks into one while the next cut writes into the other.
    std::array<Vertex, 32> shapes[2]; // every plane can add a corner
    int next = 0;
    auto cut = [&](const Plane& plane) {
        std::size_t left = Cut(corners, plane, shapes[next]);
        corners = std::span(shapes[next]).first(left);
        next = 1 - next;
        return left >= 3;
    };
    // A copy, since hiding moves it and the clip has to stay as it is for later shapes.
    for (Plane plane : clip) {
        // Rounded differently, its edge would reach over the edge of what is painted.
        if (mode == Mode::Hide)
            plane.At = plane.At + plane.Inside.Normalised() * PixelAt(plane.At);
        if (!cut(plane))
            return;
    }
    // The hand cuts last, and less than three corners left over are nothing to paint.
    if (!hand || cut(*hand))
        AddWhole(page, corners);
}

// Cuts along a line through `middle`, given in the object's own places, and keeps what lies to the
// left of `direction`: for one pointing up, (0, 1), that is (-1, 0).
void DrawList::SetHand(Vec2 middle, Vec2 direction) {
    Vec3 along = place.Direction(direction), passed = place.Direction(Vec3(-direction.Y, direction.X));
    // At a right angle to the hand, also where the object is stretched.
    Vec3 inside = passed - along * (Vec3::Dot(passed, along) / std::max(1e-12f, Vec3::Dot(along, along)));
    hand = Plane{place.Point(middle), inside};
}

}
