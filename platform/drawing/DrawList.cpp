#include "platform/drawing/DrawList.h"

#include "platform/drawing/Texture.h"

#include <algorithm>
#include <array>

namespace ORVO {

static std::uint8_t Byte(float value) { return std::uint8_t(Clamp01(value) * 255 + 0.5f); }

void DrawList::Clear(const Matrix& camera, float newPixel, bool perspective) {
    vertices.clear();
    indices.clear();
    batches.clear();
    spared = std::size_t(-1);
    eye = camera;
    pixel = newPixel;
    isPerspective = perspective;
    clip = {};
    mode = Mode::Paint;
    SetMaterial(nullptr);
}

void DrawList::SetMaterial(const Material* material) {
    additive = false;
    grey = flash = 0;
    materialTint = {};
    if (!material)
        return;
    additive = material->Kind == Material::Look::Additive;
    grey = material->Kind == Material::Look::Grey ? 255 : 0;
    flash = Byte(material->Get("_FlashAmount"));
    materialTint = material->GetColor("_Color");
    if (material->Kind == Material::Look::World)
        materialTint = materialTint * AmbientColor();
}

float DrawList::PixelAt(Vec3 fromEye) const {
    return isPerspective ? pixel * std::max(0.01f, Vec3::Dot(fromEye, eye.AxisZ)) : pixel;
}

void DrawList::Face(Vec3 world, float size, float degrees) {
    float angle = degrees * Pi / 180, x = std::cos(angle) * size, y = std::sin(angle) * size;
    place = {eye.AxisX * x + eye.AxisY * y, eye.AxisY * x - eye.AxisX * y, eye.AxisZ * size,
             world - eye.Origin};
}

std::uint32_t DrawList::Pack(Color color) const {
    color = color * materialTint;
    float alpha = Clamp01(color.A);
    return std::uint32_t(Byte(color.R * alpha)) | std::uint32_t(Byte(color.G * alpha)) << 8 |
           std::uint32_t(Byte(color.B * alpha)) << 16 | std::uint32_t(additive ? 0 : Byte(alpha)) << 24;
}

DrawList::Vertex DrawList::Make(const Corner& corner, bool plain) const {
    return {place.Point(corner.Place),     corner.On, Pack(corner.Tint), grey, flash,
            std::uint8_t(plain ? 255 : 0), 0};
}

// --- Shapes ---

void DrawList::Picture(const Sprite& picture, const Box& target, Color color, const Box& part) {
    // Only a part of the picture has pixels; the rest is empty and was left out of its page.
    // Its smooth rim can reach a pixel over the edge.
    const Box& drawn = picture.Drawn;
    auto first = [](float cut, float rim) { return cut > 0 ? std::max(cut, rim) : rim; };
    auto last = [](float cut, float rim) { return cut < 1 ? std::min(cut, rim) : rim; };
    float left = first(part.X, drawn.X), right = last(part.X + part.Width, drawn.X + drawn.Width);
    float bottom = first(part.Y, drawn.Y), top = last(part.Y + part.Height, drawn.Y + drawn.Height);
    if (left >= right || bottom >= top || (color.A <= 0 && mode == Mode::Paint))
        return;
    float scaleX = target.Width / part.Width, scaleY = target.Height / part.Height;
    float x0 = target.X + (left - part.X) * scaleX, x1 = target.X + (right - part.X) * scaleX;
    float y0 = target.Y + (bottom - part.Y) * scaleY, y1 = target.Y + (top - part.Y) * scaleY;
    // Rows of a page count from the top.
    float u0 = picture.Part.X + picture.Part.Width * (left - drawn.X) / drawn.Width;
    float u1 = picture.Part.X + picture.Part.Width * (right - drawn.X) / drawn.Width;
    float v0 = picture.Part.Y + picture.Part.Height * (1 - (bottom - drawn.Y) / drawn.Height);
    float v1 = picture.Part.Y + picture.Part.Height * (1 - (top - drawn.Y) / drawn.Height);

    std::uint32_t tint = Pack(color);
    Vec3 origin = place.Point({x0, y0}), along = place.AxisX * (x1 - x0), up = place.AxisY * (y1 - y0);
    std::array<Vertex, 4> corners = {{
        {origin, {u0, v0}, tint, grey, flash, 0, 0},
        {origin + up, {u0, v1}, tint, grey, flash, 0, 0},
        {origin + up + along, {u1, v1}, tint, grey, flash, 0, 0},
        {origin + along, {u1, v0}, tint, grey, flash, 0, 0},
    }};
    Add(picture.Page, corners);
}

void DrawList::Rectangle(const Box& target, Color color) {
    float right = target.X + target.Width, top = target.Y + target.Height;
    std::array<Corner, 4> corners = {{{{target.X, target.Y}, {}, color},
                                      {{target.X, top}, {}, color},
                                      {{right, top}, {}, color},
                                      {{right, target.Y}, {}, color}}};
    Polygon(nullptr, corners);
}

void DrawList::Polygon(const Texture* page, std::span<const Corner> corners) {
    std::array<Vertex, 12> made;
    if (corners.size() < 3 || corners.size() > made.size())
        return;
    for (std::size_t i = 0; i < corners.size(); ++i)
        made[i] = Make(corners[i], !page);
    Add(page, std::span(made).first(corners.size()));
}

void DrawList::Glyph(const Texture& page, std::span<const Corner, 4> corners, int edge, int softness) {
    std::array<Vertex, 4> made;
    for (int i = 0; i < 4; ++i) {
        made[i] = Make(corners[i], false);
        made[i].Edge = std::uint8_t(std::clamp(edge, 0, 255));
        made[i].Softness = std::uint8_t(std::clamp(softness, 0, 255));
    }
    Add(&page, made);
}

void DrawList::Line(std::span<const Knot> knots) {
    // Across: a rim that fades over a pixel, the line itself, and the other rim.
    struct Across {
        Vec3 Places[4];
        std::uint32_t Clear, Full;
    };
    Across last;
    for (std::size_t i = 0; i < knots.size(); ++i) {
        const Knot& knot = knots[i];
        Vec3 along = knots[std::min(i + 1, knots.size() - 1)].Place - knots[i ? i - 1 : 0].Place;
        Vec3 side = Vec3::Cross(along, eye.AxisZ).Normalised(), at = knot.Place - eye.Origin;
        // A line thinner than a pixel is a fainter one.
        float rim = PixelAt(at), half = knot.Width / 2, core = std::max(0.0f, half - rim / 2);
        float strength = rim > 0 ? std::min(1.0f, knot.Width / rim) : 1;
        Across across = {
            {at - side * (core + rim), at - side * core, at + side * core, at + side * (core + rim)},
            0,
            Pack(knot.Tint.WithAlpha(knot.Tint.A * strength))};
        for (int strip = 0; i && strip < 3; ++strip) {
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
    // What is plain needs no page and goes along with any, but for those of glyphs.
    const Vertex& one = corners.front();
    bool looks = one.Grey || one.Flash || one.Edge;
    Batch* last = batches.empty() || batches.size() == spared ? nullptr : &batches.back();
    auto isPicture = [](const Texture* texture) { return !texture || !texture->HoldsGlyphs(); };
    bool joins = last && last->Blending == mode && last->HasLooks == looks &&
                 (last->Page == page || ((!page || !last->Page) && isPicture(page) && isPicture(last->Page)));
    if (!joins)
        last = &batches.emplace_back(Batch{page, mode, int(indices.size()), 0, looks, 0});
    else if (page)
        last->Page = page;
    if (page && !one.Edge && last->Scale < 1)
        last->Scale = std::max(last->Scale, ScaleOf(*page, corners));
    std::uint32_t first = std::uint32_t(vertices.size());
    vertices.insert(vertices.end(), corners.begin(), corners.end());
    for (std::uint32_t i = 2; i < corners.size(); ++i)
        indices.insert(indices.end(), {first, first + i - 1, first + i});
    last->Count += 3 * (int(corners.size()) - 2);
}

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
    for (std::size_t i = 0; i < shape.size() && kept + 2 <= left.size(); ++i) {
        const DrawList::Vertex &here = shape[i], &next = shape[(i + 1) % shape.size()];
        float inside = depth(here), nextInside = depth(next);
        if (inside >= 0)
            left[kept++] = here;
        if ((inside >= 0) == (nextInside >= 0))
            continue;
        float t = inside / (inside - nextInside);
        DrawList::Vertex& cut = left[kept++] = here;
        cut.Place = Mix(here.Place, next.Place, t);
        cut.On = Mix(here.On, next.On, t);
        cut.Tint = MixBytes(here.Tint, next.Tint, t);
    }
    return kept;
}

void DrawList::Add(const Texture* page, std::span<const Vertex> corners) {
    if (clip.empty() && !hand)
        AddWhole(page, corners);
    else
        AddCut(page, corners);
}

void DrawList::AddCut(const Texture* page, std::span<const Vertex> corners) {
    std::array<Vertex, 32> shapes[2]; // every plane can add a corner
    int next = 0;
    auto cut = [&](const Plane& plane) {
        std::size_t left = Cut(corners, plane, shapes[next]);
        corners = std::span(shapes[next]).first(left);
        next = 1 - next;
        return left >= 3;
    };
    for (const Plane& plane : clip)
        if (!cut(plane))
            return;
    if (!hand || cut(*hand))
        AddWhole(page, corners);
}

void DrawList::SetHand(Vec2 middle, Vec2 direction) {
    Vec3 along = place.Direction(direction), passed = place.Direction(Vec3(-direction.Y, direction.X));
    // At a right angle to the hand, also where the object is stretched.
    Vec3 inside = passed - along * (Vec3::Dot(passed, along) / std::max(1e-12f, Vec3::Dot(along, along)));
    hand = Plane{place.Point(middle), inside};
}

}
