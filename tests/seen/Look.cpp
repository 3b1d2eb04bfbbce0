#include "tests/seen/Look.h"

#include "base/Text.h"
#include "platform/Interface.h"
#include "platform/Label.h"
#include "platform/Localisation.h"
#include "platform/Scenes.h"
#include "platform/Stages.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <regex>

using namespace ORVO;

namespace {

constexpr float Unseen = 0.05f; // nobody sees what is fainter

Box Fit(const Sprite& picture, const Box& room) {
    const float scale = std::min(room.Width / picture.Width, room.Height / picture.Height);
    const Vec2 size = Vec2{picture.Width, picture.Height} * scale;
    return {room.Centre().X - size.X / 2, room.Centre().Y - size.Y / 2, size.X, size.Y};
}

// "" if something else has been written on it.
std::string TermOf(const Label& label) {
    static const std::regex markup("<[^>]*>"), filledIn("\\{\\[[^\\]]*\\]\\}");
    const auto* localiser = label.Get<Localiser>();
    if (!localiser)
        return "";
    const std::string raw = Localisation::Raw(localiser->Term());
    auto fill = [&](const std::string& text) {
        return Localisation::Fill(text, label.Get<ParameterHolder>());
    };
    if (raw.empty() || fill(std::regex_replace(raw, markup, "")) != label.Text())
        return "";
    std::string term = localiser->Term();
    for (std::sregex_iterator value(raw.begin(), raw.end(), filledIn), end; value != end; ++value)
        term += " " + fill(value->str());
    return term;
}

void Name(Thing& thing, const Label& label) {
    static const std::regex seconds("[0-9]+s\\b"); // of clocks, which never stand still
    const std::string term = TermOf(label), words = Replace(label.Text(), "\n", " "),
                      told = !term.empty()    ? term
                             : !words.empty() ? "'" + words + "'"
                                              : "";
    thing.Name = std::regex_replace(told, seconds, "…s");
    thing.IsLoose = !term.empty() || thing.Name != told;
    const Box room = label.Object().Rect() ? label.Object().Rect()->LocalEdges() : Box();
    const Vec2 size = {thing.IsLoose ? 0 : label.TextSize().X, label.TextSize().Y};
    thing.Fills = {room.X + (room.Width - size.X) * label.Align.X,
                   room.Y + (room.Height - size.Y) * label.Align.Y, size.X, size.Y};
}
std::string NameOf(const Sprite& picture) {
    return picture.Name.empty() ? Format("made {0}x{1}", int(picture.Width), int(picture.Height))
                                : picture.Name;
}
void Name(Thing& thing, const Image& image) {
    thing.Name = image.Picture ? NameOf(*image.Picture) : "plain";
    if (image.Shape >= Image::Mode::Horizontal && image.Fill < 1)
        thing.Filled = Format(" {0}%", int(std::lround(image.Fill * 100)));
    const Box room = image.Object().Rect()->LocalEdges();
    thing.Fills = image.KeepAspect && image.Picture ? Fit(*image.Picture, room) : room;
}
void Name(Thing& thing, const SpriteRenderer& sprite) {
    if (!sprite.Picture)
        return;
    const Sprite& picture = *sprite.Picture;
    const bool isStretched = sprite.Shape != SpriteRenderer::Mode::Simple;
    const Vec2 size = isStretched ? sprite.Size : Vec2{picture.Width / 100, picture.Height / 100};
    thing.Name = NameOf(picture);
    thing.Fills = {-picture.Pivot.X * size.X, -picture.Pivot.Y * size.Y, size.X, size.Y};
}

class Walk {
public:
    explicit Walk(LeftOut isLeftOut) : isLeftOut(isLeftOut) {}

    struct Around {
        float Alpha = 1;
        const SceneObject* Canvas = nullptr;
        std::vector<Thing::Step> Height = {};
        bool InOrder = false; // of the tree, as in a canvas
    };
    // What the objects above mean for it; false when nothing of it is seen.
    bool Enter(const SceneObject& object, Around& around) {
        if (!object.IsActive() || (isLeftOut && isLeftOut(object)))
            return false;
        for (const auto& component : object.Components()) {
            if (!component->Enabled())
                continue;
            if (auto* group = dynamic_cast<const CanvasGroup*>(component.get()))
                around.Alpha *= group->Alpha;
            if (auto* sorted = dynamic_cast<const SortingGroup*>(component.get())) {
                around.Height = HeightOf(object, around, sorted->Layer, sorted->Order);
                around.InOrder = false;
            }
            auto* canvas = dynamic_cast<const Canvas*>(component.get());
            if (canvas && (!around.Canvas || canvas->OwnOrder)) {
                around.Height = HeightOf(object, around, canvas->Layer, canvas->Order);
                around.InOrder = true;
            }
            if (canvas && !around.Canvas)
                around.Canvas = &object;
        }
        return around.Alpha >= Unseen;
    }
    void Visit(const SceneObject& object, Around around) {
        if (!Enter(object, around))
            return;
        for (const auto& component : object.Components())
            if (component->Enabled())
                See(*component, around);
        for (const SceneObject* child : object.Children())
            Visit(*child, around);
    }
    std::vector<Thing> Seen() {
        std::erase_if(things, [&](const Thing& thing) {
            return !thing.Draws && std::ranges::find(dark, thing.Canvas) == dark.end();
        });
        return std::move(things);
    }

private:
    std::vector<Thing::Step> HeightOf(const SceneObject& object, const Around& around,
                                      std::optional<Layer> layer, int order) {
        const bool isOut = around.InOrder && layer; // of its canvas
        std::vector<Thing::Step> height = isOut ? std::vector<Thing::Step>() : around.Height;
        const Vec3 away = object.Position() - Camera::Main()->Object().Position();
        if (around.InOrder && !layer)
            height.push_back({0, 0, 0, ++number});
        else
            height.push_back({int(layer.value_or(Layer::Default)), order,
                              -std::lround(Vec3::Dot(away, Camera::Main()->Forward()) * 1000), ++number});
        return height;
    }
    void See(const Component& component, const Around& around) {
        Thing thing = {.Object = &component.Object(), .Canvas = around.Canvas, .Alpha = around.Alpha};
        if (auto* hole = dynamic_cast<const SpriteMask*>(&component)) {
            if (!hole->Picture)
                return;
            const Vec2 size = {hole->Picture->Width / 100, hole->Picture->Height / 100};
            thing.Name = "hole";
            thing.Fills = {-size.X / 2, -size.Y / 2, size.X, size.Y};
            things.push_back(thing);
            return;
        }
        auto* drawable = dynamic_cast<const Drawable*>(&component);
        if (!drawable || (thing.Alpha *= drawable->Tint.A) < Unseen)
            return;
        thing.Draws = drawable;
        thing.Drawn = HeightOf(component.Object(), around, drawable->Layer, drawable->Order);
        if (auto* label = dynamic_cast<const Label*>(drawable))
            Name(thing, *label);
        else if (auto* image = dynamic_cast<const Image*>(drawable)) {
            Name(thing, *image);
            if (image->HasHoles)
                dark.push_back(around.Canvas);
        } else if (auto* sprite = dynamic_cast<const SpriteRenderer*>(drawable))
            Name(thing, *sprite);
        else if (dynamic_cast<const LineRenderer*>(drawable))
            thing.Name = "line";
        things.push_back(thing);
    }

    const LeftOut isLeftOut;
    int number = 0;
    std::vector<Thing> things;
    std::vector<const SceneObject*> dark; // canvases in which something with holes is seen
};

}

std::vector<Thing> ORVO::LookAround(LeftOut isLeftOut) {
    Walk walk(isLeftOut);
    for (const SceneObject* root : Scenes::Roots())
        walk.Visit(*root, {});
    return walk.Seen();
}

std::vector<Thing> ORVO::LookAt(const SceneObject& root) {
    std::vector<const SceneObject*> above;
    for (const SceneObject* object = root.Parent(); object; object = object->Parent())
        above.insert(above.begin(), object);
    Walk walk(nullptr);
    Walk::Around around;
    for (const SceneObject* object : above)
        if (!walk.Enter(*object, around))
            return {};
    walk.Visit(root, around);
    return walk.Seen();
}

static Box OnScreen(const SceneObject& object, const Box& fills) {
    auto seen = [&](float x, float y) {
        return Camera::Main()->WorldToViewport(object.ToWorld().Point({x, y}));
    };
    const Vec2 one = seen(fills.X, fills.Y), other = seen(fills.X + fills.Width, fills.Y + fills.Height);
    return {std::min(one.X, other.X), std::min(one.Y, other.Y), std::abs(one.X - other.X),
            std::abs(one.Y - other.Y)};
}
Box ORVO::OnScreen(const SceneObject& object) {
    return ::OnScreen(object, object.Rect() ? object.Rect()->LocalEdges() : Box());
}
Box Thing::OnScreen() const { return ::OnScreen(*Object, Fills); }

bool Thing::Dims() const {
    const Box seen = OnScreen();
    return Name == "plain" && seen.X < 0.01f && seen.Y < 0.01f && seen.X + seen.Width > 0.99f &&
           seen.Y + seen.Height > 0.99f;
}

std::string Thing::Size() const {
    const float points = dynamic_cast<const Drawable*>(Draws) && Object->Rect() ? 1 : 100; // to a unit of it
    const Vec3 scale = Object->WorldScale() * (Canvas ? 1 / (Canvas->WorldScale().X * points) : 1);
    const std::string wide = Tenth(scale.X), high = Tenth(scale.Y);
    return wide == "1" && high == "1" ? "" : " x" + wide + (wide == high ? "" : "/" + high);
}

// Step by step: far from the origin of the world the last bits are anybody's guess.
Matrix ORVO::PlaceOf(const SceneObject& object) {
    const SceneObject* canvas = nullptr;
    for (const SceneObject* above = &object; above; above = above->Parent())
        canvas = above->Get<Canvas>() ? above : canvas;
    Matrix place;
    for (const SceneObject* above = &object; above && above != canvas; above = above->Parent())
        place = Matrix::Place(above->LocalPosition(), above->LocalRotation(), above->LocalScale()) * place;
    return place;
}

bool ORVO::IsInSight(const SceneObject& object) {
    const Vec2 middle = OnScreen(object).Centre();
    for (const SceneObject* above = object.Parent(); above; above = above->Parent())
        if (const RectMask* mask = above->Get<RectMask>();
            mask && mask->Enabled() && !above->Rect()->Contains(middle * Stages::WindowSize()))
            return false;
    return Box{0, 0, 1, 1}.Contains(middle);
}

std::string ORVO::Tenth(float value) {
    const long tenths = std::lround(value * 10 + 0.02f);
    const std::string text = (tenths < 0 ? "-" : "") + ToText(int(std::abs(tenths) / 10));
    return tenths % 10 ? text + "." + ToText(int(std::abs(tenths) % 10)) : text;
}

std::string ORVO::HexOf(Color color) {
    auto part = [](float value) { return unsigned(std::lround(Clamp01(value) * 255)); };
    char text[8];
    std::snprintf(text, sizeof text, "#%02x%02x%02x", part(color.R), part(color.G), part(color.B));
    return text;
}

std::string ORVO::TintOf(Color color) {
    const std::string tint = HexOf(color);
    return tint == "#ffffff" ? "" : " " + tint;
}
std::string ORVO::FaintnessOf(float alpha) {
    const std::string seen = Tenth(alpha);
    return seen == "1" ? "" : " a" + seen;
}
