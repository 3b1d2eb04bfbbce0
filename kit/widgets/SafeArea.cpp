/*
 * Anchors an object to the part of the window that the safe area leaves free, again after each
 * reshaping.
 */
#include "kit/widgets/SafeArea.h"

#include "kit/Kit.h"
#include "platform/Interface.h"
#include "platform/Stages.h"

#include <algorithm>

namespace ORVO {

SceneObject& SafeArea::Build(SceneObject& canvas) {
    return UI::Fill(canvas, "SafeArea").Add<SafeArea>().Object();
}

void SafeArea::OnCreate() {
    WindowReshaped().Add(*this, &SafeArea::Fit);
    Fit();
}

void SafeArea::Fit() {
    const Vec2 window = Stages::WindowSize();
    const Box free = Canvas::SafeArea();
    // The wider margin counts for both sides: 100 and 0 in a window 2000 wide give 0.05 and 0.95.
    const float side = std::max(free.X, window.X - free.X - free.Width) / window.X;
    Object().Rect()->SetAnchors({side, free.Y / window.Y}, {1 - side, (free.Y + free.Height) / window.Y});
}

}
