#include "platform/drawing/Frame.h"

#include "platform/Engine.h"
#include "platform/Interface.h"
#include "platform/Scenes.h"
#include "platform/interface/Layout.h"

#include <algorithm>
#include <array>
#include <tuple>
#include <typeinfo>
#include <unordered_map>

namespace ORVO {

namespace {

// What a component means for drawing. Every component is asked in every frame, so the answer is kept
// for each class.
enum Role : unsigned {
    IsDrawable = 1,
    IsCanvas = 2,
    IsSortingGroup = 4,
    IsCanvasGroup = 8,
    IsRectMask = 16,
    IsSpriteMask = 32,
    IsImage = 64,
};

unsigned RolesOf(const Component& component) {
    static std::unordered_map<const std::type_info*, unsigned> known;
    auto [place, isNew] = known.try_emplace(&typeid(component), 0);
    if (isNew) {
        auto is = [&]<class T>(const T*, Role role) {
            return dynamic_cast<const T*>(&component) ? role : 0u;
        };
        place->second = is((Drawable*)nullptr, IsDrawable) | is((Canvas*)nullptr, IsCanvas) |
                        is((SortingGroup*)nullptr, IsSortingGroup) |
                        is((CanvasGroup*)nullptr, IsCanvasGroup) | is((RectMask*)nullptr, IsRectMask) |
                        is((SpriteMask*)nullptr, IsSpriteMask) | is((Image*)nullptr, IsImage);
    }
    return place->second;
}

// Puts what can be seen in order and has it add its triangles. Its lists keep their room from frame to
// frame.
class FrameLister {
public:
    const DrawList& List(const Camera& of);

private:
    static constexpr int None = -1;

    // Something to draw: one drawable, or a group that counts as one thing.
    struct Item {
        Layer InLayer = Layer::Default;
        int Order = 0;
        long Away = 0;  // from the camera, in steps that leave things in one plane equally far
        int Number = 0; // in the order of the tree
        Drawable* Draws = nullptr;
        int Group = None;
        float Alpha = 1;
        int Sheet = None, Clip = None;
        bool IsImage = false;
    };
    struct Group {
        std::vector<Item> Items;
        bool OfCanvas = false; // drawn in the order of the tree
    };
    // The plane of a canvas. What stands before or behind it is drawn as if it lay in it.
    struct Sheet {
        Vec3 At, Normal;
    };
    struct Mask {
        int Sheet;
        const SpriteMask* Cuts;
    };
    struct Clip {
        int First, Count; // of the planes
    };
    // What the objects above mean for the one that is being looked at.
    struct Around {
        float Alpha = 1;
        int Group = 0, Sheet = None, Clip = None;
    };

    void Visit(const SceneObject& object, Around around);
    void VisitChildren(const SceneObject& object, const Around& around);
    int AddGroup(bool ofCanvas);
    void Put(Item item, const SceneObject& object, const Around& around, std::optional<Layer> layer,
             int order);
    Matrix PlaceOf(const SceneObject& object, int sheet) const;
    void AddClip(const SceneObject& object, Around& around);
    void DrawGroup(int group);
    void DrawItem(const Item& item);
    void DrawWithHoles(const Item& item, Color color);

    DrawList list;
    const Camera* camera = nullptr;
    Vec3 eye, forward;
    std::vector<Group> groups;
    int usedGroups = 0, number = 0;
    std::vector<Sheet> sheets;
    std::vector<Mask> masks;
    std::vector<Clip> clips;
    std::vector<DrawList::Plane> planes;
    std::vector<SceneObject*> byDepth;
};

int FrameLister::AddGroup(bool ofCanvas) {
    if (usedGroups == int(groups.size()))
        groups.emplace_back();
    groups[usedGroups].Items.clear();
    groups[usedGroups].OfCanvas = ofCanvas;
    return usedGroups++;
}

Matrix FrameLister::PlaceOf(const SceneObject& object, int sheet) const {
    Matrix place = object.ToWorld();
    if (sheet != None) {
        const Sheet& plane = sheets[sheet];
        auto flat = [&](Vec3 way) { return way - plane.Normal * Vec3::Dot(way, plane.Normal); };
        place = {flat(place.AxisX), flat(place.AxisY), flat(place.AxisZ),
                 plane.At + flat(place.Origin - plane.At)};
    }
    // Seen from the camera the numbers are small, and so exact, wherever in the world it is.
    place.Origin = place.Origin - eye;
    return place;
}

// Where it belongs: in a canvas among the canvas' things, unless it sets a layer of its own.
void FrameLister::Put(Item item, const SceneObject& object, const Around& around, std::optional<Layer> layer,
                      int order) {
    item.InLayer = layer.value_or(Layer::Default);
    item.Order = order;
    item.Away = std::lround(Vec3::Dot(object.Position() - eye, forward) * 1000);
    item.Number = number++;
    item.Alpha = around.Alpha;
    item.Sheet = around.Sheet;
    item.Clip = around.Clip;
    groups[groups[around.Group].OfCanvas && layer ? 0 : around.Group].Items.push_back(item);
}

void FrameLister::AddClip(const SceneObject& object, Around& around) {
    if (!object.Rect())
        return;
    Clip clip = {int(planes.size()), 4};
    if (around.Clip != None) {
        const Clip& outer = clips[around.Clip];
        clip.Count += outer.Count;
        for (int i = 0; i < outer.Count; ++i)
            planes.push_back(DrawList::Plane(planes[outer.First + i]));
    }
    Matrix place = PlaceOf(object, around.Sheet);
    Box edges = object.Rect()->LocalEdges();
    Vec3 least = place.Point({edges.X, edges.Y}),
         most = place.Point({edges.X + edges.Width, edges.Y + edges.Height});
    planes.insert(
        planes.end(),
        {{least, place.AxisX}, {least, place.AxisY}, {most, place.AxisX * -1}, {most, place.AxisY * -1}});
    around.Clip = int(clips.size());
    clips.push_back(clip);
}

void FrameLister::Visit(const SceneObject& object, Around around) {
    if (!object.IsActive())
        return;
    const auto& components = object.Components();
    unsigned roles = 0;
    for (const auto& component : components) {
        if (!component->Enabled())
            continue;
        unsigned role = RolesOf(*component);
        roles |= role;
        if (role & IsCanvasGroup)
            around.Alpha *= static_cast<const CanvasGroup&>(*component).Alpha;
    }
    if (around.Alpha <= 0)
        return;

    if (roles & (IsCanvas | IsSortingGroup))
        for (const auto& component : components) {
            unsigned role = component->Enabled() ? RolesOf(*component) : 0;
            if (role & IsCanvas) {
                const Canvas& canvas = static_cast<const Canvas&>(*component);
                bool outermost = around.Sheet == None;
                if (outermost && !canvas.InScene && camera != Camera::Main())
                    return; // it hangs before the main camera only
                if (outermost) {
                    around.Sheet = int(sheets.size());
                    sheets.push_back({object.Position(), object.Forward()});
                }
                if (outermost || canvas.OwnOrder) {
                    Item sheet;
                    sheet.Group = AddGroup(true);
                    Put(sheet, object, around, canvas.Layer, canvas.Order);
                    around.Group = sheet.Group;
                }
            } else if (role & IsSortingGroup) {
                const SortingGroup& group = static_cast<const SortingGroup&>(*component);
                Item one;
                one.Group = AddGroup(false);
                Put(one, object, around, group.Layer, group.Order);
                around.Group = one.Group;
            }
        }
    if (roles & (IsDrawable | IsSpriteMask))
        for (const auto& component : components) {
            unsigned role = component->Enabled() ? RolesOf(*component) : 0;
            if (role & IsDrawable) {
                Drawable& drawable = static_cast<Drawable&>(*component);
                Item item;
                item.Draws = &drawable;
                item.IsImage = role & IsImage;
                Put(item, object, around, drawable.Layer, drawable.Order);
            } else if (role & IsSpriteMask) {
                masks.push_back({around.Sheet, static_cast<const SpriteMask*>(component.get())});
            }
        }
    if (roles & IsRectMask)
        AddClip(object, around);
    VisitChildren(object, around);
}

void FrameLister::VisitChildren(const SceneObject& object, const Around& around) {
    const auto& children = object.Children();
    // In a canvas depth orders siblings that are no interface elements, the farther first. They share
    // the places that they have among the others.
    auto depth = [](const SceneObject* child) { return child->LocalPosition().Z; };
    bool inOrder = true;
    if (around.Sheet != None) {
        const SceneObject* last = nullptr;
        for (const SceneObject* child : children)
            if (!child->Rect()) {
                inOrder = inOrder && !(last && depth(child) > depth(last));
                last = child;
            }
    }
    if (inOrder) {
        for (const SceneObject* child : children)
            Visit(*child, around);
        return;
    }
    std::size_t first = byDepth.size(), next = first;
    for (SceneObject* child : children)
        if (!child->Rect())
            byDepth.push_back(child);
    std::stable_sort(byDepth.begin() + first, byDepth.end(),
                     [&](const SceneObject* a, const SceneObject* b) { return depth(a) > depth(b); });
    for (const SceneObject* child : children)
        Visit(child->Rect() ? *child : *byDepth[next++], around);
    byDepth.resize(first);
}

void FrameLister::DrawWithHoles(const Item& item, Color color) {
    auto forEachHole = [&](auto call) {
        for (const Mask& mask : masks)
            if (mask.Sheet == item.Sheet && mask.Cuts->Picture) {
                const Sprite& shape = *mask.Cuts->Picture;
                Vec2 size = {shape.Width / 100, shape.Height / 100};
                list.SetPlace(PlaceOf(mask.Cuts->Object(), mask.Sheet));
                call(shape, Box{-shape.Pivot.X * size.X, -shape.Pivot.Y * size.Y, size.X, size.Y});
            }
    };
    auto draw = [&](Color tint) {
        list.SetPlace(PlaceOf(item.Draws->Object(), item.Sheet));
        item.Draws->Draw(list, tint);
    };

    // Away from the holes it is an image like any other.
    std::array<DrawList::Plane, 4> around;
    if (item.Clip == None) {
        Vec2 least = {1e6f, 1e6f}, most = {-1e6f, -1e6f};
        forEachHole([&](const Sprite&, const Box& hole) {
            for (Vec2 corner : {Vec2{0, 0}, {0, hole.Height}, {hole.Width, hole.Height}, {hole.Width, 0}}) {
                Vec2 seen = list.OnScreen(list.Place().Point({hole.X + corner.X, hole.Y + corner.Y}));
                least = {std::min(least.X, seen.X), std::min(least.Y, seen.Y)};
                most = {std::max(most.X, seen.X), std::max(most.Y, seen.Y)};
            }
        });
        // Along whole pixels, so that the parts meet without a gap; a hole's rim reaches a little further.
        auto [left, below] = list.LinesAt(std::floor(least.X) - 2, std::floor(least.Y) - 2);
        auto [right, above] = list.LinesAt(std::ceil(most.X) + 2, std::ceil(most.Y) + 2);
        auto drawPart = [&](std::initializer_list<DrawList::Plane> planes) {
            std::copy(planes.begin(), planes.end(), around.begin());
            list.SetClip(std::span(around).first(planes.size()));
            draw(color);
        };
        drawPart({-left});
        drawPart({right});
        drawPart({left, -right, -below});
        drawPart({left, -right, above});
        around = {left, -right, below, -above};
        list.SetClip(around);
    }

    // The alpha of what is drawn so far serves as a stencil: first it takes the image's, then the masks
    // take theirs away, and the image is painted as strong as what is left.
    list.SetMode(DrawList::Mode::Cover);
    draw(color);
    list.SetMode(DrawList::Mode::Cut);
    forEachHole([&](const Sprite& shape, const Box& hole) { list.Picture(shape, hole, Color()); });
    list.SetMode(DrawList::Mode::Through);
    draw(color.WithAlpha(1));
    list.SetMode(DrawList::Mode::Paint);
}

void FrameLister::DrawItem(const Item& item) {
    Drawable& drawable = *item.Draws;
    list.SetMaterial(drawable.SharedMaterial());
    list.SetAlpha(item.Alpha);
    list.SetPlace(PlaceOf(drawable.Object(), item.Sheet));
    if (item.Clip == None)
        list.SetClip({});
    else
        list.SetClip(std::span(planes).subspan(clips[item.Clip].First, clips[item.Clip].Count));
    Color color = list.Faded(drawable.Tint);
    auto cutsIt = [&](const Mask& mask) { return mask.Sheet == item.Sheet && mask.Cuts->Picture; };
    bool hasHoles = item.IsImage && static_cast<Image&>(drawable).HasHoles &&
                    std::any_of(masks.begin(), masks.end(), cutsIt);
    if (hasHoles)
        DrawWithHoles(item, color);
    else
        drawable.Draw(list, color);
}

void FrameLister::DrawGroup(int group) {
    std::vector<Item>& items = groups[group].Items;
    if (!groups[group].OfCanvas)
        std::sort(items.begin(), items.end(), [](const Item& a, const Item& b) {
            return std::tie(a.InLayer, a.Order, b.Away, a.Number) <
                   std::tie(b.InLayer, b.Order, a.Away, b.Number);
        });
    bool changed = group == 0; // by the camera's effect: up to the interface
    for (const Item& item : items) {
        if (changed && item.InLayer > Layer::Interface) {
            list.SpareTheRest();
            changed = false;
        }
        if (item.Group != None) {
            DrawGroup(item.Group);
            continue;
        }
        try {
            DrawItem(item);
        } catch (const std::exception& error) {
            Log::Error(std::string("drawing: ") + error.what());
        }
    }
}

const DrawList& FrameLister::List(const Camera& of) {
    InterfaceLayout::PlaceAll();
    InterfaceLayout::Settled settled;
    camera = &of;
    eye = of.Object().Position();
    Quat turned = of.Object().Rotation();
    forward = turned * Vec3(0, 0, 1);
    list.Clear({turned * Vec3(1, 0, 0), turned * Vec3(0, 1, 0), forward, eye}, of.Reach(), of.PixelSize(),
               !of.Orthographic);
    list.AllowVeils(of.ScreenEffect.Shader.empty()); // or it would change what is dimmed already
    usedGroups = number = 0;
    sheets.clear();
    masks.clear();
    clips.clear();
    planes.clear();
    AddGroup(false);
    for (const SceneObject* root : Scenes::Roots())
        Visit(*root, {});
    DrawGroup(0);
    return list;
}

}

const DrawList& ListFrame(const Camera& camera) {
    static FrameLister lister;
    return lister.List(camera);
}

}
