#pragma once

#include "platform/SceneObject.h"

#include <string>
#include <vector>

namespace ORVO {

enum class MouseButton { Left, Right, Middle };

struct PointerEvent {
    int Pointer = 0;
    MouseButton Button = MouseButton::Left;
    Vec2 Position;     // screen point
    Vec2 Moved;        // since the last event of this pointer
    bool Lost = false; // let go where nobody saw it, over another window perhaps: nothing comes of it
};

// What a component can do with pointer events. An event goes to the object that is hit, or to its
// nearest ancestor that handles this kind; the interface is asked from front to back, then colliders
// along the main camera's ray.
class PointerDownHandler {
public:
    virtual ~PointerDownHandler() = default;
    virtual void OnPointerDown(const PointerEvent&) = 0;
};
// Goes to whoever took the press, wherever the pointer is by then.
class PointerUpHandler {
public:
    virtual ~PointerUpHandler() = default;
    virtual void OnPointerUp(const PointerEvent&) = 0;
};
// Follows up, when the release hits what the press would have clicked.
class ClickHandler {
public:
    virtual ~ClickHandler() = default;
    virtual void OnClick(const PointerEvent&) = 0;
};
// Begins after a small way. Whoever else took the press gets its up then, and no click.
class DragHandler {
public:
    virtual ~DragHandler() = default;
    virtual void OnDragBegin(const PointerEvent&) {}
    virtual void OnDrag(const PointerEvent&) = 0;
    virtual void OnDragEnd(const PointerEvent&) {}
};

// Makes an object of the scene one that the pointer can hit: a shape in the object's own plane.
class Collider : public Component {
public:
    enum class Shape { Rectangle, Polygon } Form = Shape::Rectangle;
    Vec2 Offset;
    Vec2 Size = {1, 1};
    std::vector<Vec2> Points;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

enum class Key {
    Escape,
    Enter,
    Space,
    Tab,
    Backspace,
    Delete,
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    PageUp,
    PageDown,
    Shift,
    Control,
    Alt,
    A,
    B,
    C,
    D,
    E,
    F,
    G,
    H,
    I,
    J,
    K,
    L,
    M,
    N,
    O,
    P,
    Q,
    R,
    S,
    T,
    U,
    V,
    W,
    X,
    Y,
    Z,
    Digit0,
    Digit1,
    Digit2,
    Digit3,
    Digit4,
    Digit5,
    Digit6,
    Digit7,
    Digit8,
    Digit9,
    F1,
    F2,
    F3,
    F4,
    F5,
    F6,
    F7,
    F8,
    F9,
    F10,
    F11,
    F12,
    Plus,
    Minus,
    Period,
    Comma,
};

// The state of this frame, everywhere on the screen, whoever handled the events.
namespace Input {

// Of the primary pointer: the mouse, or the finger that came first.
bool PressedNow(MouseButton button = MouseButton::Left);
bool Held(MouseButton button = MouseButton::Left);
bool ReleasedNow();
Vec2 PointerPosition();

struct Touch {
    int Finger = 0;
    Vec2 Position;
};
const std::vector<Touch>& Touches(); // the held left mouse button is one

// Keys report nothing while a text field has the focus, except the back key.
bool WentDown(Key key);
bool IsHeld(Key key);
bool BackPressed();

// What was copied last, here or in another program.
std::string CopiedText();
void Copy(const std::string& text);

std::vector<SceneObject*> HitsAt(Vec2 screenPoint); // all of them, nearest first
// Hands an event to a chosen object, or its nearest ancestor that handles it; says whether one did.
bool SendClick(SceneObject& object, const PointerEvent& event);
bool SendDown(SceneObject& object, const PointerEvent& event);
bool SendUp(SceneObject& object, const PointerEvent& event);

// --- For tests and a game that plays itself: as if a person did it, from the next frame on. ---
void Press(Vec2 screenPoint, int pointer = 0, MouseButton button = MouseButton::Left);
void MoveTo(Vec2 screenPoint, int pointer = 0);
void Release(int pointer = 0, MouseButton button = MouseButton::Left);
void Tap(Vec2 screenPoint);          // pressed in one frame, released in the next
bool Tap(const SceneObject& object); // in its middle; false when something else would be hit
void Wheel(float steps);
void PressKey(Key key, std::initializer_list<Key> with = {}); // with these ones held
void Type(std::string text);

}

}
