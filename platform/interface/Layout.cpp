#include "platform/interface/Layout.h"

#include "platform/Label.h"
#include "platform/Scenes.h"
#include "platform/Stages.h"

#include <algorithm>
#include <cstring>

namespace ORVO {

// --- Rectangles ---

Vec2 InterfaceLayout::SizeOf(const UiRect& rect) {
    Vec2 stretch = rect.anchorMax - rect.anchorMin;
    const SceneObject* parent = rect.Object().Parent();
    if (stretch == Vec2() || !parent || !parent->Rect())
        return rect.sizeDelta;
    return rect.sizeDelta + SizeOf(*parent->Rect()) * stretch;
}

Box InterfaceLayout::EdgesOf(const UiRect& rect) {
    Vec2 size = SizeOf(rect);
    return {-rect.pivot.X * size.X, -rect.pivot.Y * size.Y, size.X, size.Y};
}

Vec2 InterfaceLayout::AnchorPoint(const UiRect& rect) {
    const SceneObject* parent = rect.Object().Parent();
    if (!parent || !parent->Rect())
        return {};
    Box edges = EdgesOf(*parent->Rect());
    return {edges.X + edges.Width * Mix(rect.anchorMin.X, rect.anchorMax.X, rect.pivot.X),
            edges.Y + edges.Height * Mix(rect.anchorMin.Y, rect.anchorMax.Y, rect.pivot.Y)};
}

UiRect& InterfaceLayout::RectOf(SceneObject& object) {
    return object.Rect() ? *object.Rect() : object.Add<UiRect>();
}

bool InterfaceLayout::Meets(const Ray& ray, const SceneObject& object, Vec2& local) {
    const Matrix& world = object.ToWorld();
    // Each by itself: of what is drawn very small both together are next to nothing.
    Vec3 normal = Vec3::Cross(world.AxisX.Normalised(), world.AxisY.Normalised()).Normalised(), where;
    if (normal == Vec3() || !ray.Meets(world.Origin, normal, where))
        return false;
    local = world.Inverse().Point(where).XY();
    return true;
}

// --- Canvases ---

// Pixels per canvas unit: between fitting the width and fitting the height. A window that is narrower than
// 4:3 shows as much of the width at first, and the more upright it is, the less, so that all can be read
// there.
static float PixelsPerUnit() {
    constexpr float low = 3.0f / 4, upright = 16.0f / 9, fewestAcross = 1300;
    const Vec2 window = Stages::WindowSize();
    const float match = Canvas::Match(), height = std::min(window.Y, window.X * low);
    const float fitting = std::pow(window.X / 1920, 1 - match) * std::pow(height / 1080, match);
    return Mix(fitting, window.X / fewestAcross, Clamp01((window.Y / window.X - low) / (upright - low)));
}

Vec2 InterfaceLayout::CanvasSize() { return Stages::WindowSize() * (1 / PixelsPerUnit()); }

void InterfaceLayout::PlaceCanvas(Canvas& canvas, UiRect& rect) {
    Canvas::Stand stand;
    stand.Size = CanvasSize();
    stand.Unit = Canvas::UnitSize();
    if (const Camera* camera = Camera::Main()) {
        stand.Camera = camera->Object().ToWorld();
        // Depth changes no size before an orthographic camera; before the other kind the canvas just
        // fills the picture.
        stand.Distance = 10;
        if (!camera->Orthographic)
            stand.Distance = stand.Size.Y * stand.Unit / 2 / std::tan(camera->FieldOfView * Pi / 360);
    }
    if (stand == canvas.stand)
        return;
    canvas.stand = stand;

    rect.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    rect.SetSizeDelta(stand.Size);
    SceneObject& object = canvas.Object();
    if (const Camera* camera = Camera::Main()) {
        object.SetRotation(camera->Object().Rotation());
        object.SetPosition(stand.Camera.Origin + camera->Forward() * stand.Distance);
    }
    object.SetLocalScale(stand.Unit);
}

// --- Groups ---

// Those that count: inactive and marked ones don't.
template<class Call> static void ForChildren(const SceneObject& object, Call call) {
    for (const SceneObject* child : object.Children())
        if (child->IsActive() && child->Rect())
            call(*child->Rect());
}

static int ChildCount(const SceneObject& object) {
    int count = 0;
    ForChildren(object, [&](const UiRect&) { ++count; });
    return count;
}

static int Columns(const LayoutGroup& group, float width) {
    float room = width - group.Left - group.Right + group.Spacing.X;
    return std::max(1, int((room + 0.01f) / std::max(1.0f, group.CellSize.X + group.Spacing.X)));
}

Vec2 InterfaceLayout::ContentSize(const LayoutGroup& group) {
    int count = ChildCount(group.Object());
    Vec2 size, gaps = group.Spacing * float(std::max(0, count - 1));
    if (group.Flow == LayoutGroup::Direction::Grid) {
        int columns = Columns(group, SizeOf(*group.Object().Rect()).X);
        int rows = (count + columns - 1) / columns;
        columns = std::min(columns, count);
        size = group.CellSize * Vec2{float(columns), float(rows)} +
               group.Spacing * Vec2{float(std::max(0, columns - 1)), float(std::max(0, rows - 1))};
    } else {
        ForChildren(group.Object(), [&](const UiRect& child) {
            Vec2 one = SizeOf(child);
            if (group.Flow == LayoutGroup::Direction::Vertical)
                size = {std::max(size.X, one.X), size.Y + one.Y};
            else
                size = {size.X + one.X, std::max(size.Y, one.Y)};
        });
        (group.Flow == LayoutGroup::Direction::Vertical ? size.Y : size.X) +=
            group.Flow == LayoutGroup::Direction::Vertical ? gaps.Y : gaps.X;
    }
    return size + Vec2{group.Left + group.Right, group.Top + group.Bottom};
}

namespace {

// A number for everything that a group's order is made from.
class Fingerprint {
public:
    template<class Value> Fingerprint& operator<<(const Value& value) {
        unsigned char bytes[sizeof value];
        std::memcpy(bytes, &value, sizeof value);
        for (unsigned char byte : bytes)
            number = (number ^ byte) * 1099511628211u;
        return *this;
    }
    std::uint64_t Number() const { return number | 1; } // 0 means never put in order

private:
    std::uint64_t number = 14695981039346656037u;
};

}

void InterfaceLayout::PlaceChildren(LayoutGroup& group, const UiRect& rect) {
    using Direction = LayoutGroup::Direction;
    Box edges = EdgesOf(rect);
    Box room = {edges.X + group.Left, edges.Y + group.Bottom, edges.Width - group.Left - group.Right,
                edges.Height - group.Top - group.Bottom};
    Vec2 share = {room.Width, room.Height}; // of each child that fills
    float count = float(ChildCount(group.Object())), gaps = count - 1;
    if (group.Flow == Direction::Horizontal)
        share.X = (room.Width - group.Spacing.X * gaps) / count;
    if (group.Flow == Direction::Vertical)
        share.Y = (room.Height - group.Spacing.Y * gaps) / count;

    Fingerprint print;
    print << group.Flow << group.Left << group.Right << group.Top << group.Bottom << group.Spacing
          << group.Align << edges;
    bool allKnown = true;
    ForChildren(group.Object(), [&](UiRect& child) {
        Vec2 size = SizeOf(child), wanted = size;
        if (group.Flow == Direction::Grid)
            wanted = group.CellSize;
        else
            wanted = {group.FillWidth ? share.X : size.X, group.FillHeight ? share.Y : size.Y};
        if (wanted != size)
            child.SetSizeDelta(child.sizeDelta + wanted - size);
        print << &child << SizeOf(child) << child.pivot << child.anchorMin << child.anchorMax;
        allKnown = allKnown && child.inRow;
    });
    if (allKnown && print.Number() == group.arranged)
        return;
    group.arranged = print.Number();

    Vec2 content = ContentSize(group) - Vec2{group.Left + group.Right, group.Top + group.Bottom};
    Vec2 start = {room.X + (room.Width - content.X) * group.Align.X,
                  room.Y + room.Height - (room.Height - content.Y) * (1 - group.Align.Y)};
    Vec2 pen = start; // the upper left corner of the next child
    int columns = Columns(group, edges.Width), index = 0;
    ForChildren(group.Object(), [&](UiRect& child) {
        Vec2 size = SizeOf(child), corner = pen;
        if (group.Flow == Direction::Vertical) {
            corner.X = room.X + (room.Width - size.X) * group.Align.X;
            pen.Y -= size.Y + group.Spacing.Y;
        } else if (group.Flow == Direction::Horizontal) {
            corner.Y = room.Y + room.Height - (room.Height - size.Y) * (1 - group.Align.Y);
            pen.X += size.X + group.Spacing.X;
        } else if (++index % columns) {
            pen.X += size.X + group.Spacing.X;
        } else {
            pen = {start.X, pen.Y - size.Y - group.Spacing.Y};
        }
        Vec2 place = {corner.X + size.X * child.pivot.X, corner.Y - size.Y * (1 - child.pivot.Y)};
        child.SetAnchoredPosition(place - AnchorPoint(child));
        child.inRow = true;
    });
}

// From the inside outward: what a rectangle holds can decide its size.
void InterfaceLayout::Arrange(UiRect& rect) {
    LayoutGroup* group = rect.group && rect.group->Enabled() ? rect.group.Get() : nullptr;
    auto arrangeInner = [&] {
        ForChildren(rect.Object(), [](UiRect& child) {
            if (child.arranges)
                Arrange(child);
        });
    };
    if (group)
        arrangeInner();
    if (rect.fitter && rect.fitter->Enabled()) {
        Vec2 size = SizeOf(rect), content = size;
        if (group)
            content = ContentSize(*group);
        else if (const Label* label = rect.Object().Get<Label>())
            content = label->TextSize();
        Vec2 fitted = {rect.fitter->Width ? content.X : size.X, rect.fitter->Height ? content.Y : size.Y};
        rect.SetSizeDelta(rect.sizeDelta + fitted - size);
    }
    if (!group)
        return;
    PlaceChildren(*group, rect);
    if (group->FillWidth || group->FillHeight)
        arrangeInner();
}

// --- When ---

// From the outermost inward; says whether a group has just arranged the children of this object.
bool InterfaceLayout::Visit(const SceneObject& object, bool& onCanvas) {
    bool done = object.Parent() && Visit(*object.Parent(), onCanvas);
    UiRect* rect = object.Rect();
    if (!rect || !rect->arranges)
        return false;
    if (rect->canvas) {
        if (!onCanvas && !rect->canvas->InScene)
            PlaceCanvas(*rect->canvas, *rect);
        onCanvas = true;
    }
    if (!done && (rect->group || rect->fitter))
        Arrange(*rect);
    return rect->group && rect->group->Enabled();
}

void InterfaceLayout::BringUpToDate(const SceneObject& object) {
    if (settled)
        return;
    const SceneObject* arranged = &object;
    while (arranged && !(arranged->Rect() && arranged->Rect()->arranges))
        arranged = arranged->Parent();
    if (!arranged)
        return;
    Settled during;
    bool onCanvas = false;
    Visit(*arranged, onCanvas);
}

void InterfaceLayout::PlaceBelow(const SceneObject& object, bool onCanvas, bool done) {
    if (!object.IsActive())
        return;
    UiRect* rect = object.Rect();
    bool group = false;
    if (rect && rect->arranges) {
        if (rect->canvas && !onCanvas && !rect->canvas->InScene)
            PlaceCanvas(*rect->canvas, *rect);
        onCanvas = onCanvas || rect->canvas;
        if (!done && (rect->group || rect->fitter))
            Arrange(*rect);
        group = rect->group && rect->group->Enabled();
    }
    for (const SceneObject* child : object.Children())
        PlaceBelow(*child, onCanvas, group);
}

void InterfaceLayout::PlaceAll() {
    Settled during;
    for (const SceneObject* root : Scenes::Roots())
        PlaceBelow(*root, false, false);
}

}
