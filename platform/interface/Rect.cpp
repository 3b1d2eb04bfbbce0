#include "platform/interface/Layout.h"

namespace ORVO {

void UiRect::Change(Vec2& field, Vec2 value) {
    if (field == value)
        return;
    field = value;
    Object().Moved();
}

UiRect& UiRect::Hang(Vec2 anchor, Vec2 newPivot, Vec2 newPosition, Vec2 size) {
    SetAnchors(anchor, anchor);
    SetPivot(newPivot);
    SetAnchoredPosition(newPosition);
    SetSizeDelta(size);
    return *this;
}

UiRect& UiRect::Stretch(float left, float bottom, float right, float top) {
    SetAnchors({0, 0}, {1, 1});
    SetSizeDelta({-left - right, -bottom - top});
    SetAnchoredPosition({Mix(left, -right, pivot.X), Mix(bottom, -top, pivot.Y)});
    return *this;
}

void UiRect::SetAnchors(Vec2 least, Vec2 most) {
    Change(anchorMin, least);
    Change(anchorMax, most);
}

void UiRect::SetPivot(Vec2 newPivot) { Change(pivot, newPivot); }

Vec2 UiRect::AnchoredPosition() const {
    InterfaceLayout::BringUpToDate(Object());
    return position;
}

void UiRect::SetAnchoredPosition(Vec2 newPosition) { Change(position, newPosition); }

Vec2 UiRect::SizeDelta() const {
    InterfaceLayout::BringUpToDate(Object());
    return sizeDelta;
}

void UiRect::SetSizeDelta(Vec2 delta) { Change(sizeDelta, delta); }

Vec2 UiRect::Size() const {
    InterfaceLayout::BringUpToDate(Object());
    return InterfaceLayout::SizeOf(*this);
}

void UiRect::SetSize(Vec2 size) { SetSizeDelta(sizeDelta + size - Size()); }

Box UiRect::LocalEdges() const {
    InterfaceLayout::BringUpToDate(Object());
    return InterfaceLayout::EdgesOf(*this);
}

std::array<Vec3, 4> UiRect::WorldCorners() const {
    const Matrix& world = Object().ToWorld();
    Box edges = InterfaceLayout::EdgesOf(*this);
    float right = edges.X + edges.Width, top = edges.Y + edges.Height;
    return {world.Point({edges.X, edges.Y}), world.Point({edges.X, top}), world.Point({right, top}),
            world.Point({right, edges.Y})};
}

bool UiRect::Contains(Vec2 screenPoint) const {
    Vec2 local;
    return ToLocal(screenPoint, local) && InterfaceLayout::EdgesOf(*this).Contains(local);
}

bool UiRect::ToLocal(Vec2 screenPoint, Vec2& local) const {
    const Camera* camera = Camera::Main();
    return camera && InterfaceLayout::Meets(camera->ScreenToRay(screenPoint), Object(), local);
}

}
