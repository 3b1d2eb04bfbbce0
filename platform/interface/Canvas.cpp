#include "platform/Stages.h"
#include "platform/interface/Layout.h"

#include <optional>

namespace ORVO {

static std::optional<Box> safeArea;

void Canvas::OnAttach() {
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
    return safeArea.value_or(Box{0, 0, window.X, window.Y});
}

void Canvas::SetSafeArea(const Box* area) { safeArea = area ? std::optional(*area) : std::nullopt; }

Signal<>& WindowReshaped() {
    static Signal<> reshaped;
    return reshaped;
}

// --- Pictures ---

void Image::OnAttach() { InterfaceLayout::RectOf(Object()); }

}
