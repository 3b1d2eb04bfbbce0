#pragma once

#include "platform/Input.h"

#include <deque>
#include <string>
#include <vector>

namespace ORVO {

// Something that the player did, or that a test lets them do.
struct InputEvent {
    enum class Kind { Move, Down, Up, Wheel, KeyDown, KeyUp, Text, Composing } Type;
    int Pointer = 0;
    MouseButton Button = MouseButton::Left;
    Vec2 Position = {};
    float Steps = 0;
    ORVO::Key Key = ORVO::Key::Escape;
    bool Repeated = false, Lost = false;
    std::string Text;
};

// Hands out what has happened since the last frame, and keeps the state that holds for a whole frame.
class InputStage {
public:
    static InputStage& Get();

    void Add(InputEvent event) { queue.push_back(std::move(event)); }
    void LetGo(); // of everything: the window may not hear when the player does
    void Read();
    void EndFrame();

    struct ButtonState {
        bool PressedNow = false, Held = false, ReleasedNow = false;
    };
    const ButtonState& Primary(MouseButton button) const { return buttons[int(button)]; }
    Vec2 PrimaryPosition() const;
    const std::vector<Input::Touch>& Touches() const { return touches; }
    bool WentDown(Key key) const;
    bool IsHeld(Key key) const;
    const SceneObject* Dragged() const;

    // The nearest object, from this one upward, with a component that handles that kind of event.
    template<class Handler> static SceneObject* Find(SceneObject* from);
    template<class Handler> static bool Send(SceneObject* to, void (Handler::*method)(const PointerEvent&),
                                             const PointerEvent& event);

private:
    struct Press {
        bool Down = false, Dragging = false;
        Vec2 From;
        Ref<SceneObject> Took, Clicks, Drags;
    };
    struct Pointer {
        int Id = 0;
        bool Hovers = false; // a mouse: there also while nothing is pressed
        Vec2 Position;
        Press Presses[3];
        // In this frame.
        bool Pressed = false, Dragged = false, Released = false;

        bool Down() const { return Presses[0].Down || Presses[1].Down || Presses[2].Down; }
    };

    bool Handle(const InputEvent& event); // false: it has to wait for the next frame
    void MovePointer(Pointer& pointer, Vec2 to);
    void PressButton(Pointer& pointer, MouseButton button);
    void ReleaseButton(Pointer& pointer, MouseButton button, bool isLost);
    SceneObject* HitAt(Vec2 point) const;
    bool HandleKey(const InputEvent& event);
    void Wheel(Vec2 at, float steps);
    void MovePinch();
    void ListTouches();
    Pointer& PointerOf(int id);
    const Pointer* Known(int id) const;

    std::vector<InputEvent> queue;
    std::deque<Pointer> pointers; // references to them stay good while some are added
    int primary = 0;
    ButtonState buttons[3];
    std::vector<Input::Touch> touches;
    std::vector<Key> wentDown, held;
    Vec2 window;

    // The wheel over the world: two fingers that nobody sees, about the pointer.
    struct Pinch {
        Vec2 Centre;
        float Apart = 0, Factor = 1; // pixels between them, and what is left to spread
        int Fingers = 1000;
    } pinch;
};

}
