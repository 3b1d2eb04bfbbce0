/*
 * Ties canvases, layout groups, size fitters and pictures to their rectangles, and works out how
 * the canvas relates to window and camera. Each OnAttach enters its part in the rectangle of its
 * object, where the layout finds it. The safe area is kept as margins for the whole program, and
 * setting it raises WindowReshaped.
 */
#include "platform/Stages.h"
#include "platform/interface/Layout.h"

namespace ORVO {

static Box covered; // of the window: so much at the left and below, and altogether

void Canvas::OnAttach() {
    // Asked before RectOf, because only an object that came without a rectangle takes the size of
    // the whole canvas.
    bool whole = !Object().Rect();
    UiRect& rect = InterfaceLayout::RectOf(Object());
    rect.canvas = this;
    rect.arranges = true;
    if (whole)
        rect.sizeDelta = InterfaceLayout::CanvasSize();
}

void LayoutGroup::OnAttach() {
    UiRect& rect = InterfaceLayout::RectOf(Object());
    rect.group = this;
    rect.arranges = true;
}

void SizeFitter::OnAttach() {
    UiRect& rect = InterfaceLayout::RectOf(Object());
    rect.fitter = this;
    rect.arranges = true;
}

Vec2 LayoutGroup::ContentSize() const {
    InterfaceLayout::BringUpToDate(Object());
    return InterfaceLayout::ContentSize(*this);
}

float Canvas::Match() {
    Vec2 window = Stages::WindowSize();
    float wide = 16.0f / 9, narrow = 4.0f / 3;
    // A window of 16:9 gives 1 and one of 4:3 gives 0.25. In between it falls evenly: 3:2 gives
    // about 0.53.
    return Clamp(1 - (wide - window.X / window.Y) / (wide - narrow) * 0.75f, 0.25f, 1);
}

float Canvas::UnitSize() {
    const Camera* camera = Camera::Main();
    if (camera && !camera->Orthographic)
        return 0.001f;
    return 2 * (camera ? camera->HalfHeight : 5) / InterfaceLayout::CanvasSize().Y;
}

Box Canvas::SafeArea() {
    Vec2 window = Stages::WindowSize();
    return {covered.X, covered.Y, window.X - covered.Width, window.Y - covered.Height};
}

void Canvas::SetSafeArea(const Box* area) {
    Vec2 window = Stages::WindowSize();
    // Width and Height hold both margins together. In a window 1000 wide, an area from 50 with a
    // width of 900 gives 50 and 100. Without an area all margins are zero.
    covered = area ? Box{area->X, area->Y, window.X - area->Width, window.Y - area->Height} : Box();
    WindowReshaped().Raise();
}

Signal<>& WindowReshaped() {
    static Signal<> reshaped;
    return reshaped;
}

// --- Pictures ---

void Image::OnAttach() { InterfaceLayout::RectOf(Object()); }

}
