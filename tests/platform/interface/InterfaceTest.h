/*
 * Gives interface tests a camera, a canvas and short ways to hang rectangles and pictures on it.
 * The helpers build on each other: AddImage calls AddRect and puts the picture on the same object.
 * Places are compared with a small tolerance, because they pass through float transforms.
 */
#pragma once

#include "platform/Controls.h"
#include "tests/platform/EngineTest.h"

#include <string>

namespace ORVO {

inline void PrintTo(Vec2 v, std::ostream* out) { *out << "(" << v.X << ", " << v.Y << ")"; }
inline void PrintTo(Vec3 v, std::ostream* out) { *out << "(" << v.X << ", " << v.Y << ", " << v.Z << ")"; }

inline ::testing::AssertionResult IsAt(Vec2 place, float x, float y) {
    if (std::abs(place.X - x) < 0.02f && std::abs(place.Y - y) < 0.02f)
        return ::testing::AssertionSuccess();
    return ::testing::AssertionFailure()
           << "(" << place.X << ", " << place.Y << ") is not (" << x << ", " << y << ")";
}
inline ::testing::AssertionResult IsAt(Vec3 place, float x, float y) { return IsAt(place.XY(), x, y); }
#define EXPECT_AT(place, x, y) EXPECT_TRUE(IsAt(place, x, y))

// A canvas before a camera like the one over the board, in a window of 1280 × 720.
class InterfaceTest : public EngineTest {
protected:
    InterfaceTest()
        : Eye(Scenes::AddRoot<Camera>("Camera")), Sheet(Scenes::AddRoot<Canvas>("Canvas")),
          Root(Sheet.Object()) {
        // The canvas follows the camera, so its middle lies at 5, 5 in the world.
        Eye.Object().SetPosition({5, 5, -10});
    }

    // The screen point of a place on the canvas.
    static Vec2 Screen(float x, float y) { return {640 + x * 2 / 3, 360 + y * 2 / 3}; }

    UiRect& AddRect(SceneObject& parent, std::string name, Vec2 place, Vec2 size) {
        return parent.AddChild<UiRect>(std::move(name)).Centre(place, size);
    }
    Image& AddImage(SceneObject& parent, std::string name, Vec2 place, Vec2 size) {
        return AddRect(parent, std::move(name), place, size).Object().Add<Image>();
    }

    // Declared in the order of their dependence: Root is taken from Sheet, so Sheet must be bound
    // before it.
    Camera& Eye;
    Canvas& Sheet;
    SceneObject& Root;
};

}
