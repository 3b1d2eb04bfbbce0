/*
 * Writes down what is drawn below an object, a line for each thing that can be seen, so that tests
 * can compare it as text. `DrawnBelow` gets the things from `LookAt` and has `Tell` measure them:
 * `Around` finds the box about a thing, `Cut` takes off what masks hide, and what is then too
 * small gives no line. `MovedBelow` repeats this every tenth of a second and tells only the lines
 * that the look before didn't have.
 */
#include "tests/Drawn.h"

#include "base/Text.h"
#include "platform/Engine.h"
#include "platform/Interface.h"
#include "platform/Label.h"
#include "tests/seen/Look.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>

using namespace ORVO;

namespace {

// `lround` takes halves away from zero, so 12.49 and 12.51 would part; shifted, both give 13.
std::string Whole(float value) { return ToText(int(std::lround(value + 0.02f))); } // halves are frequent

struct Edges {
    Vec2 Least = {-1e6f, -1e6f}, Most = {1e6f, 1e6f};
    Vec2 Size() const { return Most - Least; }
};
// The upright box about the four corners once they are placed: 10x20 turned by a quarter gives
// 20x10. It starts inside out, so that the first corner sets both ends.
Edges Around(const Matrix& place, const Box& box) {
    Edges edges = {{1e6f, 1e6f}, {-1e6f, -1e6f}};
    for (Vec2 end : {Vec2{0, 0}, {1, 0}, {0, 1}, {1, 1}}) {
        const Vec3 at = place.Point({box.X + box.Width * end.X, box.Y + box.Height * end.Y});
        edges.Least = {std::min(edges.Least.X, at.X), std::min(edges.Least.Y, at.Y)};
        edges.Most = {std::max(edges.Most.X, at.X), std::max(edges.Most.Y, at.Y)};
    }
    return edges;
}
// What the masks up to the root leave of it.
Vec2 Cut(Edges whole, const SceneObject& object, const SceneObject& root) {
    // It steps up before it looks, so a mask on the object itself doesn't count, but one on `root`
    // does. `object` has to be `root` or lie below it, for nothing else ends the loop. Where
    // nothing overlaps, the size comes out negative, which `Tell` takes for unseen.
    for (const SceneObject* above = &object; above != &root;) {
        above = above->Parent();
        if (const RectMask* mask = above->Get<RectMask>(); mask && mask->Enabled()) {
            const Edges window = Around(PlaceOf(*above), above->Rect()->LocalEdges());
            whole.Least = {std::max(whole.Least.X, window.Least.X), std::max(whole.Least.Y, window.Least.Y)};
            whole.Most = {std::min(whole.Most.X, window.Most.X), std::min(whole.Most.Y, window.Most.Y)};
        }
    }
    return whole.Size();
}

std::string ShapeOf(const Drawable& drawable) {
    // The value of `Shape` is the index, so the words must keep to the order of its modes.
    static const char* const shapes[] = {"", " sliced", " tiled", " beams", " across", " up", " round"};
    auto* image = dynamic_cast<const Image*>(&drawable);
    return image ? shapes[int(image->Shape)] : "";
}

std::string Tell(const Thing& thing, const SceneObject& root, Vec3 origin) {
    const Matrix place = PlaceOf(*thing.Object);
    const Vec3 across = place.AxisX * thing.Fills.Width, up = place.AxisY * thing.Fills.Height,
               middle = place.Point(thing.Fills.Centre()) - origin;
    // Asked before anything is left out: words too wide for their room fail even where a mask
    // hides them.
    if (const auto* label = dynamic_cast<const Label*>(thing.Draws);
        label && !thing.Name.empty() && thing.Object->Rect()) {
        EXPECT_LE(label->TextSize().X, thing.Object->Rect()->Size().X + 1) << thing.Name << " has no room";
    }
    const Edges whole = Around(place, thing.Fills);
    const Vec2 seen = Cut(whole, *thing.Object, root);
    const bool isThere =
        (thing.IsLoose || (across.Length() >= 0.5f && seen.X >= 1)) && up.Length() >= 0.5f && seen.Y >= 1;
    if (!isThere || thing.Name.empty() || !thing.Draws || !thing.Object->Rect())
        return "";
    std::string text =
        Format("{0}{1}{2} {3} {4}, {5}x{6}", thing.Name, ShapeOf(*thing.Draws), thing.Filled, Whole(middle.X),
               Whole(middle.Y), thing.IsLoose ? "…" : Whole(across.Length()), Whole(up.Length()));
    // The signed area of the two axes: 10 to the right and 5 up give 50, with one of them flipped
    // -50.
    if (across.X * up.Y - across.Y * up.X < 0)
        text += " mirrored";
    text += TintOf(thing.Draws->Tint) + FaintnessOf(thing.Alpha);
    // Measured by the upward axis: upright is 90 - 90 = 0 and says nothing, pointing right is 0 -
    // 90, "r-90". `remainder` keeps it within half a turn: -225 becomes 135.
    if (const long turn = std::lround(std::remainder(std::atan2(up.Y, up.X) * 180 / Pi - 90, 360.0f)))
        text += " r" + ToText(int(turn));
    if (const Material* material = thing.Draws->SharedMaterial())
        text += material->Kind == Material::Look::Additive ? " glows"
                : material->Kind == Material::Look::Grey   ? " grey"
                                                           : "";
    if (!thing.IsLoose && (seen.X < whole.Size().X - 1 || seen.Y < whole.Size().Y - 1))
        text += Format(" cut to {0}x{1}", Whole(seen.X), Whole(seen.Y));
    return text + "\n";
}

}

std::string ORVO::DrawnBelow(const std::string& title, const SceneObject& root, const std::string& restless) {
    const Vec3 place = PlaceOf(root).Origin;
    std::string text = Format("== {0} at {1} {2}\n", title, Whole(place.X), Whole(place.Y));
    for (const Thing& thing : LookAt(root))
        if (restless.empty() || !thing.Name.starts_with(restless))
            text += Tell(thing, root, place);
    return text;
}

std::string ORVO::MovedBelow(const std::string& title, const SceneObject& root, double seconds,
                             const std::string& restless, const std::function<void()>& meanwhile) {
    std::string text;
    std::vector<std::string> before;
    // One second gives ten looks, at 0 to 9 tenths, the first before any time has passed.
    for (int tenth = 0; tenth < std::lround(seconds * 10); ++tenth) {
        std::vector<std::string> now = Split(DrawnBelow(title, root, restless), '\n');
        // Only the last look counts, so what goes and comes back is told again, while going itself
        // isn't told.
        for (const std::string& line : now)
            if (!line.empty() && std::ranges::find(before, line) == before.end())
                text += (tenth == 0 ? "" : ToText(tenth) + ": ") + line + "\n";
        before = std::move(now);
        if (meanwhile)
            meanwhile();
        Engine::RunFor(0.1);
    }
    return text;
}
