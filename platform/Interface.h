#pragma once

#include "platform/Drawing.h"
#include "platform/Signal.h"

namespace ORVO {

class Canvas;
class LayoutGroup;
class SizeFitter;

// The rectangle of an interface object, placed by anchors in its parent's one: fractions of the
// parent between which it is stretched, or one point from which it hangs. Canvas units: 1920 × 1080
// with the origin in the centre. Reading place or size brings pending layout up to date first.
class UiRect : public Component {
public:
    // Where it hangs: one point, with a size of its own…
    UiRect& Hang(Vec2 anchor, Vec2 pivot, Vec2 position, Vec2 size);
    UiRect& Centre(Vec2 position, Vec2 size) { return Hang({0.5f, 0.5f}, {0.5f, 0.5f}, position, size); }
    // …or stretched over its parent, with these distances to its edges.
    UiRect& Stretch(float left = 0, float bottom = 0, float right = 0, float top = 0);

    void SetAnchors(Vec2 least, Vec2 most);
    void SetPivot(Vec2 newPivot);
    Vec2 AnchoredPosition() const;
    void SetAnchoredPosition(Vec2 position);
    // What the size adds to the distance of the anchors; may be negative when it is stretched.
    Vec2 SizeDelta() const;
    void SetSizeDelta(Vec2 delta);

    Vec2 Size() const;
    void SetSize(Vec2 size);
    void SetWidth(float width) { SetSize({width, Size().Y}); }
    void SetHeight(float height) { SetSize({Size().X, height}); }
    Box LocalEdges() const;                   // about the pivot
    std::array<Vec3, 4> WorldCorners() const; // bottom left, top left, top right, bottom right
    bool Contains(Vec2 screenPoint) const;
    // A screen point in its own units; false when the ray misses its plane.
    bool ToLocal(Vec2 screenPoint, Vec2& local) const;

private:
    friend class InterfaceLayout; // platform/interface/Layout.h
    friend class Canvas;
    friend class LayoutGroup;
    friend class SizeFitter;
    void Change(Vec2& field, Vec2 value);

    Vec2 anchorMin = {0.5f, 0.5f}, anchorMax = {0.5f, 0.5f}, pivot = {0.5f, 0.5f};
    Vec2 position, sizeDelta = {100, 100};
    // What else of its object counts for layout.
    Ref<Canvas> canvas;
    Ref<LayoutGroup> group;
    Ref<SizeFitter> fitter;
    bool arranges = false; // there is one of them
    bool inRow = false;    // a group has given it its place
};

// A sheet of interface, drawn by the scene's main camera on a plane that moves with it, so that
// interface and board share one space. Its rectangle, which it brings along, is the whole window.
class Canvas : public Component {
public:
    ORVO::Layer Layer = ORVO::Layer::Interface;
    int Order = 0;
    // Stands in the scene like a card, with a place and scale of its own, in place of before the camera.
    bool InScene = false;
    // A canvas within another one can bring its own order.
    bool OwnOrder = false;

    // World units per canvas unit of the canvases before the main camera.
    static float UnitSize();
    // 0 fits the width, 1 the height; 1 from 16:9 on, 0.25 at 4:3, linear between.
    static float Match();
    // The part of the window that nothing covers, in pixels; the whole of it unless it is told of a notch.
    static Box SafeArea();
    static void SetSafeArea(const Box* area);

protected:
    void OnAttach() override;

private:
    friend class InterfaceLayout;
    struct Stand { // what it was placed from
        Matrix Camera;
        float Distance = 0, Unit = 0;
        Vec2 Size;
        bool operator==(const Stand&) const = default;
    } stand;
};

// Raised when the window has changed its shape, or what covers it.
Signal<>& WindowReshaped();

// Fades, greys out or makes untouchable everything below it.
class CanvasGroup : public Component {
public:
    float Alpha = 1;
    bool Interactable = true;
    bool TakesHits = true;
};

// A picture in the interface. Switched off it is neither drawn nor hit; invisible by its alpha it
// still takes hits.
class Image : public Drawable {
public:
    enum class Mode { Plain, Sliced, Tiled, Beams, Horizontal, Vertical, Radial };
    static constexpr int BeamCount = 12; // from the middle, the first to the right, each less than 14° wide

    const Sprite* Picture = nullptr; // none: a plain rectangle
    Mode Shape = Mode::Plain;
    float Fill = 1; // of the last three: the visible fraction, from the left, from below, clockwise
    bool TakesHits = true;
    bool KeepAspect = false; // fits the picture into the rectangle
    bool HasHoles = false;   // the sprite masks of its canvas cut through it
    void Draw(DrawList& list, Color color) override;

protected:
    void OnAttach() override;
    void OnEnable() override;
    void OnDisable() override;
};

// Clips what lies below it to its rectangle.
class RectMask : public Component {};

// Puts its children in a row. Inactive ones don't count. Switched off it leaves them where they are.
class LayoutGroup : public Component {
public:
    enum class Direction { Vertical, Horizontal, Grid } Flow = Direction::Vertical;
    float Left = 0, Right = 0, Top = 0, Bottom = 0; // padding, may be negative
    Vec2 Spacing;
    Vec2 Align = {0, 1}; // of the children in what is left: 0 left or bottom, 1 right or top
    bool FillWidth = false, FillHeight = false; // children take the whole width or height
    Vec2 CellSize = {100, 100};                 // of a grid
    Vec2 ContentSize() const;

protected:
    void OnAttach() override;
    void OnEnable() override { arranged = 0; }

private:
    friend class InterfaceLayout;
    std::uint64_t arranged = 0; // tells what it was put in order from: as long as that stays, so do they
};

// Its rectangle takes the size of its content: of a layout group or a label.
class SizeFitter : public Component {
public:
    bool Width = false, Height = true;

protected:
    void OnAttach() override;
};

}
