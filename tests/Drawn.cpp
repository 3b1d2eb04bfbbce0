#include "tests/Drawn.h"

#include "base/Text.h"
#include "platform/Interface.h"
#include "platform/Label.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <regex>
#include <vector>

using namespace ORVO;

namespace {

constexpr float Unseen = 0.05f;

std::string Whole(float value) { return ToText(int(std::lround(value + 0.02f))); } // halves are frequent
std::string HexOf(Color color) {
    auto part = [](float value) { return unsigned(std::lround(std::clamp(value, 0.0f, 1.0f) * 255)); };
    char text[8];
    std::snprintf(text, sizeof text, "#%02x%02x%02x", part(color.R), part(color.G), part(color.B));
    return text;
}

// Step by step: far from the origin of the world the last bits are anybody's guess.
Matrix InCanvas(const SceneObject& object) {
    if (!object.Parent() || object.Get<Canvas>())
        return {};
    return InCanvas(*object.Parent()) *
           Matrix::Place(object.LocalPosition(), object.LocalRotation(), object.LocalScale());
}

struct Edges {
    Vec2 Least = {-1e6f, -1e6f}, Most = {1e6f, 1e6f};
    Vec2 Size() const { return Most - Least; }
};
Edges Around(const Matrix& place, const Box& box) {
    Edges edges = {{1e6f, 1e6f}, {-1e6f, -1e6f}};
    for (Vec2 end : {Vec2{0, 0}, {1, 0}, {0, 1}, {1, 1}}) {
        const Vec3 at = place.Point({box.X + box.Width * end.X, box.Y + box.Height * end.Y});
        edges.Least = {std::min(edges.Least.X, at.X), std::min(edges.Least.Y, at.Y)};
        edges.Most = {std::max(edges.Most.X, at.X), std::max(edges.Most.Y, at.Y)};
    }
    return edges;
}
Edges Common(const Edges& a, const Edges& b) {
    return {{std::max(a.Least.X, b.Least.X), std::max(a.Least.Y, b.Least.Y)},
            {std::min(a.Most.X, b.Most.X), std::min(a.Most.Y, b.Most.Y)}};
}

// The box that a drawable fills, in its own units.
Box PlaceOf(const Image& image) {
    const Box room = image.Object().Rect()->LocalEdges();
    if (!image.KeepAspect || !image.Picture)
        return room;
    const float scale = std::min(room.Width / image.Picture->Width, room.Height / image.Picture->Height);
    const Vec2 size = Vec2{image.Picture->Width, image.Picture->Height} * scale;
    return {room.Centre().X - size.X / 2, room.Centre().Y - size.Y / 2, size.X, size.Y};
}
Box PlaceOf(const Label& label) {
    const Box room = label.Object().Rect()->LocalEdges();
    const Vec2 size = label.TextSize();
    return {room.X + (room.Width - size.X) * label.Align.X, room.Y + (room.Height - size.Y) * label.Align.Y,
            size.X, size.Y};
}

std::string NameOf(const Image& image) {
    static const char* const shapes[] = {"", " sliced", " tiled", " beams", " across", " up", " round"};
    std::string name = image.Picture ? image.Picture->Name : "plain";
    if (image.Shape != Image::Mode::Plain)
        name += shapes[int(image.Shape)];
    if (image.Shape >= Image::Mode::Horizontal)
        name += Format(" {0}%", int(std::lround(image.Fill * 100)));
    return name;
}
std::string NameOf(const Label& label) {
    static const std::regex seconds("[0-9]+s\\b"); // of clocks, which never stand still
    const std::string text = std::regex_replace(Replace(label.Text(), "\n", " "), seconds, "…s");
    return text.empty() ? "" : "'" + text + "'";
}

struct Look {
    Vec3 Origin;
    std::string Text = {};

    void Add(const std::string& name, const Drawable& drawable, const Box& box, float alpha,
             const Edges& window) {
        const Matrix place = InCanvas(drawable.Object());
        const Vec3 across = place.AxisX * box.Width, up = place.AxisY * box.Height,
                   middle = place.Point(box.Centre()) - Origin;
        const Edges whole = Around(place, box), seen = Common(whole, window);
        alpha *= drawable.Tint.A;
        if (name.empty() || alpha < Unseen || across.Length() < 0.5f || up.Length() < 0.5f ||
            seen.Size().X < 1 || seen.Size().Y < 1)
            return;
        Text += Format("{0} {1} {2}, {3}x{4}", name, Whole(middle.X), Whole(middle.Y), Whole(across.Length()),
                       Whole(up.Length()));
        if (across.X * up.Y - across.Y * up.X < 0)
            Text += " mirrored";
        if (HexOf(drawable.Tint) != "#ffffff")
            Text += " " + HexOf(drawable.Tint);
        if (std::lround(alpha * 10) < 10)
            Text += Format(" a0.{0}", int(std::lround(alpha * 10)));
        if (const long turn = std::lround(std::remainder(std::atan2(up.Y, up.X) * 180 / Pi - 90, 360.0f)))
            Text += " r" + ToText(int(turn));
        if (const Material* material = drawable.SharedMaterial())
            Text += material->Kind == Material::Look::Additive ? " glows"
                    : material->Kind == Material::Look::Grey   ? " grey"
                                                               : "";
        if (seen.Size().X < whole.Size().X - 1 || seen.Size().Y < whole.Size().Y - 1)
            Text += Format(" cut to {0}x{1}", Whole(seen.Size().X), Whole(seen.Size().Y));
        Text += "\n";
    }

    void Visit(const SceneObject& object, float alpha, Edges window) {
        const CanvasGroup* group = object.Get<CanvasGroup>();
        alpha *= group && group->Enabled() ? group->Alpha : 1;
        if (!object.IsActive() || alpha < Unseen)
            return;
        for (const auto& component : object.Components()) {
            if (!component->Enabled() || !object.Rect())
                continue;
            if (auto* image = dynamic_cast<const Image*>(component.get()))
                Add(NameOf(*image), *image, PlaceOf(*image), alpha, window);
            else if (auto* label = dynamic_cast<const Label*>(component.get()))
                Add(NameOf(*label), *label, PlaceOf(*label), alpha, window);
        }
        if (const RectMask* mask = object.Get<RectMask>(); mask && mask->Enabled())
            window = Common(window, Around(InCanvas(object), object.Rect()->LocalEdges()));
        for (const SceneObject* child : object.Children())
            Visit(*child, alpha, window);
    }
};

}

std::string ORVO::DrawnBelow(const std::string& title, const SceneObject& root) {
    const Vec3 place = InCanvas(root).Origin;
    Look look = {place};
    if (root.IsActiveInScene())
        look.Visit(root, 1, {});
    return Format("== {0} at {1} {2}\n", title, Whole(place.X), Whole(place.Y)) + look.Text;
}
