/*
 * Scales an element each frame, to 1 or more, until it covers its parent both ways.
 */
#include "kit/widgets/CoversWindow.h"

#include "platform/Drawing.h"
#include "platform/Interface.h"

#include <algorithm>
#include <cmath>

namespace ORVO {

void CoversWindow::OnUpdate() {
    UiRect& rect = *Object().Rect();
    if (const Image* image = Get<Image>(); image && image->Picture)
        rect.SetWidth(rect.Size().Y * image->Picture->Width / image->Picture->Height);
    const Vec2 window = Object().Parent()->Rect()->Size(), size = rect.Size();
    // Moved by 50, one edge falls 50 short, so a window 1000 high needs 1100.
    const float raised = 2 * std::abs(rect.AnchoredPosition().Y); // one may hang a little higher
    Object().SetLocalScale(std::max({1.0f, window.X / size.X, (window.Y + raised) / size.Y}));
}

}
