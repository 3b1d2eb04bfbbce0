/*
 * Shrinks an object whose parent is narrower than Width, and leaves it at 1 otherwise. Fit runs at
 * creation and whenever the window is reshaped; Need changes the width later.
 */
#include "kit/widgets/FitsWindow.h"

#include "kit/Kit.h"
#include "platform/Interface.h"

#include <algorithm>
#include <utility>

namespace ORVO {

SceneObject& FitsWindow::Fill(SceneObject& canvas, std::string name, float width) {
    SceneObject& object = UI::Fill(canvas, std::move(name));
    auto& fits = object.Add<FitsWindow>();
    fits.Width = width;
    fits.Fills = true;
    return object;
}

void FitsWindow::Need(float width, double within) {
    const Vec3 before = Object().LocalScale();
    Width = width;
    Fit();
    if (within == 0)
        return;
    // Fit has jumped to the final scale, so the old one is restored for the tween to start from.
    Object().SetLocalScale(before);
    growing = ScaleTo(Object(), fitting, within);
}

void FitsWindow::OnCreate() {
    WindowReshaped().Add(*this, &FitsWindow::Fit);
    Fit();
}

void FitsWindow::Fit() {
    const float scale = std::min(1.0f, Object().Parent()->Rect()->Size().X / Width);
    if (std::exchange(fitting, scale) == scale)
        return;     // others may have made it smaller
    growing.Kill(); // the window has turned meanwhile
    Object().SetLocalScale(scale);
    // At scale 0.8 the anchors run from -0.125 to 1.125, which after shrinking is the whole parent
    // again.
    const float half = 0.5f / scale;
    if (Fills)
        Object().Rect()->SetAnchors({0.5f - half, 0.5f - half}, {0.5f + half, 0.5f + half});
}

}
