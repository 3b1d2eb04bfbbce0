/*
 * Finds what lies under a point of the screen, topmost first. Images and colliders enter
 * themselves in a list while they are enabled; FindHits tests each of them against a ray from the
 * camera and sorts what it meets. Images must also get past the groups, masks and canvases around
 * them, which Reached checks while it works out their layer and order. The result lives in static
 * storage, so it holds only until the next call.
 */
#include "platform/interface/Hits.h"

#include "platform/Drawing.h"
#include "platform/EmptyParts.h"
#include "platform/Input.h"
#include "platform/Scenes.h"
#include "platform/interface/Layout.h"

#include <algorithm>
#include <tuple>

namespace ORVO {

// Those that are on, in no order.
template<class T> static std::vector<T*>& Active() {
    static std::vector<T*> all;
    return all;
}
// The last one takes the place of the one that leaves, which is allowed because the order means
// nothing. It must be in the list, since what is found is written to without a check.
template<class T> static void Leave(T* gone) {
    auto& all = Active<T>();
    *std::find(all.begin(), all.end(), gone) = all.back();
    all.pop_back();
}

void Image::OnEnable() { Active<Image>().push_back(this); }
void Image::OnDisable() { Leave(this); }
void Collider::OnEnable() { Active<Collider>().push_back(this); }
void Collider::OnDisable() { Leave(this); }

namespace {

struct Hit {
    SceneObject* Object;
    bool OfInterface, Dragged;
    bool Beside = false; // where its picture is empty: whatever else lies there comes first
    Layer InLayer = Layer::Default;
    int Order = 0;
    const Canvas* On = nullptr;
    long Distance = 0; // in 1/1000 units, so that what lies in one plane counts as equally far
};

}

// In the order of the tree, which is the order of drawing.
static bool ComesLater(const SceneObject& a, const SceneObject& b) {
    auto depth = [](const SceneObject* object) {
        int steps = 0;
        while ((object = object->Parent()))
            ++steps;
        return steps;
    };
    const SceneObject *first = &a, *second = &b;
    int deeper = depth(first) - depth(second);
    for (int i = 0; i < deeper; ++i)
        first = first->Parent();
    for (int i = 0; i < -deeper; ++i)
        second = second->Parent();
    if (first == second)
        return deeper > 0;
    while (first->Parent() != second->Parent()) {
        first = first->Parent();
        second = second->Parent();
    }
    return first->Index() > second->Index();
}

// Whether the pointer reaches the picture through what lies around it, and where it is drawn.
static bool Reached(const Image& image, const Ray& ray, Hit& hit) {
    for (const SceneObject* around = &image.Object(); around; around = around->Parent()) {
        if (const CanvasGroup* group = around->Get<CanvasGroup>();
            group && group->Enabled() && !group->TakesHits)
            return false;
        // A mask cuts off what lies within it, not the picture on its own object.
        const RectMask* mask = around == &image.Object() ? nullptr : around->Get<RectMask>();
        Vec2 local;
        if (mask && mask->Enabled() &&
            !(InterfaceLayout::Meets(ray, *around, local) &&
              InterfaceLayout::EdgesOf(*around->Rect()).Contains(local)))
            return false;
        const Canvas* canvas = around->Get<Canvas>();
        // The nearest canvas counts at first, but one without an order of its own gives way to the
        // next one out, up to the first that has one or the outermost.
        if (canvas && (!hit.On || !hit.On->OwnOrder))
            hit.On = canvas;
    }
    if (!hit.On || !hit.On->Enabled())
        return false;
    // A picture with a layer of its own brings its own order too; the two are never mixed with
    // those of the canvas.
    hit.InLayer = image.Layer.value_or(hit.On->Layer);
    hit.Order = image.Layer ? image.Order : hit.On->Order;
    return true;
}

static bool Holds(const Collider& collider, Vec2 point) {
    point = point - collider.Offset;
    if (collider.Form == Collider::Shape::Rectangle)
        return std::abs(point.X) <= collider.Size.X / 2 && std::abs(point.Y) <= collider.Size.Y / 2;
    // Counts the edges to the right of the point: an odd number means inside. The first test is
    // true only for an edge whose ends differ in height, so the division is never by zero. With no
    // points the loop doesn't run, and nothing is hit.
    bool inside = false;
    const auto& points = collider.Points;
    for (std::size_t i = 0, before = points.size() - 1; i < points.size(); before = i++) {
        Vec2 a = points[i], b = points[before];
        if ((a.Y > point.Y) != (b.Y > point.Y) && point.X < a.X + (b.X - a.X) * (point.Y - a.Y) / (b.Y - a.Y))
            inside = !inside;
    }
    return inside;
}

// Turns the point into a share of the picture at 100 pixels to the unit: 0.5 units on a picture
// 200 wide with its pivot at 0.5 gives 0.75. Flipped or otherwise drawn pictures don't fit this
// sum and count as filled everywhere.
static bool IsBeside(const SceneObject& object, Vec2 point) {
    const auto* shown = object.Get<SpriteRenderer>();
    if (!shown || !shown->Picture || shown->Shape != SpriteRenderer::Mode::Simple || shown->FlipX ||
        shown->FlipY)
        return false;
    const Sprite& picture = *shown->Picture;
    return IsEmptyAt(picture, {point.X * 100 / picture.Width + picture.Pivot.X,
                               point.Y * 100 / picture.Height + picture.Pivot.Y});
}

const std::vector<SceneObject*>& FindHits(Vec2 screenPoint, const SceneObject* dragged) {
    static std::vector<SceneObject*> objects; // there is a pointer to ask for in nearly every frame
    static std::vector<Hit> hits;
    objects.clear();
    hits.clear();
    const Camera* camera = Camera::Main();
    if (!camera)
        return objects;
    InterfaceLayout::PlaceAll();
    InterfaceLayout::Settled settled;
    Ray ray = camera->ScreenToRay(screenPoint);

    auto away = [&](Vec3 point) {
        // Measured along the view, not along the ray. Whole numbers keep "equally far" consistent
        // among three objects, which a comparison with a tolerance wouldn't, and sorting relies on
        // it.
        return std::lround(Vec3::Dot(point - ray.From, camera->Forward()) * 1000);
    };

    Vec2 local;
    for (const Image* image : Active<Image>()) {
        SceneObject& object = image->Object();
        if (!image->TakesHits || !InterfaceLayout::Meets(ray, object, local) ||
            !InterfaceLayout::EdgesOf(*object.Rect()).Contains(local) || object.IsDestroyed())
            continue;
        Hit hit = {&object, true, dragged && object.IsBelow(*dragged)};
        if (Reached(*image, ray, hit)) {
            hit.Distance = away(hit.On->Object().Position());
            hits.push_back(hit);
        }
    }
    for (const Collider* collider : Active<Collider>()) {
        SceneObject& object = collider->Object();
        if (InterfaceLayout::Meets(ray, object, local) && Holds(*collider, local) && !object.IsDestroyed()) {
            Hit hit = {&object, false, dragged && object.IsBelow(*dragged)};
            hit.Distance = away(object.ToWorld().Point(local));
            hit.Beside = IsBeside(object, local);
            hits.push_back(hit);
        }
    }

    // What is being dragged comes last, so that the place to drop it on is found before it. Then
    // the interface goes before the world, filled spots before empty ones, higher layers and
    // orders before lower, and near before far. What is still equal goes by the tree, the later
    // drawn first.
    std::sort(hits.begin(), hits.end(), [](const Hit& a, const Hit& b) {
        if (a.Dragged != b.Dragged)
            return b.Dragged;
        if (a.OfInterface != b.OfInterface)
            return a.OfInterface;
        if (a.Beside != b.Beside)
            return b.Beside;
        if (a.InLayer != b.InLayer || a.Order != b.Order)
            return std::tie(a.InLayer, a.Order) > std::tie(b.InLayer, b.Order);
        if ((!a.OfInterface || a.On != b.On) && a.Distance != b.Distance)
            return a.Distance < b.Distance;
        return ComesLater(*a.Object, *b.Object);
    });
    for (const Hit& hit : hits)
        if (objects.empty() || objects.back() != hit.Object)
            objects.push_back(hit.Object);
    return objects;
}

}
