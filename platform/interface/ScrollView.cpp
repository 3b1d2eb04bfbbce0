#include "platform/Controls.h"
#include "platform/Engine.h"
#include "platform/interface/Layout.h"

namespace ORVO {

// What lies outside the window, and where the content's lower left corner is in it.
static Vec2 Hidden(const ScrollView& view) {
    Vec2 content = view.Content->Size(), window = view.ViewportSize();
    return {std::max(0.0f, content.X - window.X), std::max(0.0f, content.Y - window.Y)};
}

static Vec2 Corner(const ScrollView& view) {
    Box content = view.Content->LocalEdges(), window = view.Object().Rect()->LocalEdges();
    Vec2 place = view.Content->Object().LocalPosition().XY();
    return {place.X + content.X - window.X, place.Y + content.Y - window.Y};
}

Vec2 ScrollView::ViewportSize() const { return Object().Rect()->Size(); }

Vec2 ScrollView::Position() const {
    if (!Content)
        return {0, 1};
    Vec2 hidden = Hidden(*this), corner = Corner(*this);
    return {hidden.X > 0 ? -corner.X / hidden.X : 0, hidden.Y > 0 ? -corner.Y / hidden.Y : 1};
}

void ScrollView::SetPosition(Vec2 position) {
    if (!Content)
        return;
    Vec2 hidden = Hidden(*this), corner = Corner(*this), by;
    if (Horizontal && hidden.X > 0)
        by.X = -position.X * hidden.X - corner.X;
    if (Vertical && hidden.Y > 0)
        by.Y = -position.Y * hidden.Y - corner.Y;
    Shift(by);
}

void ScrollView::Shift(Vec2 by) {
    if (by != Vec2())
        Content->SetAnchoredPosition(Content->AnchoredPosition() + by);
    placed = Content->AnchoredPosition();
}

Vec2 ScrollView::Overhang() const {
    Vec2 hidden = Hidden(*this), corner = Corner(*this);
    auto beyond = [](float place, float least) {
        return place > 0 ? place : place < least ? place - least : 0;
    };
    return {Horizontal && hidden.X > 0 ? beyond(corner.X, -hidden.X) : 0,
            Vertical && hidden.Y > 0 ? beyond(corner.Y, -hidden.Y) : 0};
}

void ScrollView::Turn(float wheelSteps) {
    if (!Content)
        return;
    gliding = false;
    float way = -wheelSteps * 120;
    Shift(Vertical ? Vec2{0, way} : Vec2{-way, 0});
    Shift(Overhang() * -1);
}

// --- By hand ---

void ScrollView::OnDragBegin(const PointerEvent&) {
    dragged = bool(Content);
    gliding = false;
    speed = {};
}

void ScrollView::OnDrag(const PointerEvent& event) {
    Vec2 now, before;
    const UiRect& rect = *Object().Rect();
    if (!dragged || !rect.ToLocal(event.Position, now) || !rect.ToLocal(event.Position - event.Moved, before))
        return;
    Vec2 hidden = Hidden(*this), by = now - before, beyond = Overhang();
    by = {Horizontal && hidden.X > 0 ? by.X : 0, Vertical && hidden.Y > 0 ? by.Y : 0};
    // Beyond its end it follows only by half.
    Shift({beyond.X * by.X > 0 ? by.X / 2 : by.X, beyond.Y * by.Y > 0 ? by.Y / 2 : by.Y});
    moved = moved + by;
}

void ScrollView::OnDragEnd(const PointerEvent&) {
    gliding = dragged;
    dragged = false;
}

void ScrollView::OnUpdate() {
    float time = Time::Frame();
    if (time <= 0)
        return;
    if (dragged) { // how fast the hand was, over the last few frames
        speed = Mix(speed, moved * (1 / time), std::min(1.0f, time * 15));
        moved = {};
        return;
    }
    if (!gliding || !Content)
        return;
    if (Content->AnchoredPosition() != placed) { // somebody else has moved it
        gliding = false;
        return;
    }
    Vec2 beyond = Overhang();
    speed = speed * std::exp(-time * (beyond == Vec2() ? 3 : 20));
    Shift(speed * time - beyond * (1 - std::exp(-time * 12)));
    if (speed.Length() < 5 && Overhang().Length() < 0.5f) {
        Shift(Overhang() * -1);
        gliding = false;
    }
}

void ScrollView::OnEnable() {
    dragged = gliding = false;
    reported = Position();
}

void ScrollView::OnLateUpdate() {
    Vec2 now = Position();
    if (now == reported)
        return;
    reported = now;
    Moved(now);
}

// --- The bar ---

void ScrollBar::OnPointerDown(const PointerEvent& event) {
    Vec2 local;
    if (event.Button != MouseButton::Left || !View || !Handle ||
        !Object().Rect()->ToLocal(event.Position, local))
        return;
    Box edges = Object().Rect()->LocalEdges();
    Vec2 handle = Handle->Size(), position = View->Position();
    if (Horizontal)
        position.X = Clamp01((local.X - edges.X - handle.X / 2) / std::max(1.0f, edges.Width - handle.X));
    else
        position.Y = Clamp01((local.Y - edges.Y - handle.Y / 2) / std::max(1.0f, edges.Height - handle.Y));
    View->SetPosition(position);
}

void ScrollBar::OnDrag(const PointerEvent& event) { OnPointerDown(event); }

void ScrollBar::OnLateUpdate() {
    if (!View || !Handle || !View->Content)
        return;
    Vec2 window = View->ViewportSize(), content = View->Content->Size(), position = View->Position();
    float part = Horizontal ? window.X / std::max(1.0f, content.X) : window.Y / std::max(1.0f, content.Y);
    Handle->Object().SetActive(part < 1);
    part = std::max(part, 0.08f);
    float start = Clamp01(Horizontal ? position.X : position.Y) * (1 - part);
    if (Horizontal)
        Handle->SetAnchors({start, 0}, {start + part, 1});
    else
        Handle->SetAnchors({0, start}, {1, start + part});
}

}
