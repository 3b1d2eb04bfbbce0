#pragma once

#include "platform/Interface.h"

namespace ORVO {

// Keeps the rectangles of the interface where they belong: canvases before the camera, children of
// groups in their rows, fitted rectangles at the size of what they hold.
//
// Nobody tells it of changes. Whoever reads a place or a size has the groups around that object looked
// at first, and a group moves its children only when something that counts for it is different. So no
// value is ever out of date, and code may still move a child of a group until the next change.
class InterfaceLayout {
public:
    static void BringUpToDate(const SceneObject& object);
    static void PlaceAll();

    // While one lives nothing is looked at again: for drawing and hit tests, which read everything.
    class Settled {
    public:
        Settled() { ++settled; }
        ~Settled() { --settled; }
        Settled(const Settled&) = delete;
        Settled& operator=(const Settled&) = delete;
    };

    // As things are, without bringing anything up to date.
    static Vec2 SizeOf(const UiRect& rect);
    static Box EdgesOf(const UiRect& rect);
    static Vec2 AnchorPoint(const UiRect& rect); // in the parent's space
    static Vec2 PlaceOf(const UiRect& rect) { return AnchorPoint(rect) + rect.position; }
    static void SetPlace(UiRect& rect, Vec2 place) { rect.position = place - AnchorPoint(rect); }
    static Vec2 ContentSize(const LayoutGroup& group);
    static bool Meets(const Ray& ray, const SceneObject& object, Vec2& local); // the object's own plane

    static Vec2 CanvasSize();                   // of those before the camera, in their units
    static UiRect& RectOf(SceneObject& object); // a new one where there is none yet

private:
    static bool Visit(const SceneObject& object, bool& onCanvas);
    static void PlaceBelow(const SceneObject& object, bool onCanvas, bool arranged);
    static void PlaceCanvas(Canvas& canvas, UiRect& rect);
    static void Arrange(UiRect& rect);
    static void PlaceChildren(LayoutGroup& group, const UiRect& rect);

    static inline int settled = 0;
};

}
