#pragma once

#include "platform/Engine.h"

namespace ORVO {
class SceneObject;
class UiRect;
}

// What the loop in scene/Engine.cpp calls in the other folders of the engine, in this order.
namespace ORVO::Stages {

// drawing/: the window with its graphics, also off screen
void OpenWindow(const EngineOptions& options);
void CloseWindow();
Vec2 WindowSize(); // pixels; known without a window too
bool IsMinimised();
bool ShowWindow(); // before all others; false where only the desktop decides that

// interface/: reads the window's events and hands them out (phase 3)
void ReadInput();
void EndInput(); // after the frame: what counted for this frame only is over
void CloseInput();

// scene/, interface/, text/: rectangles, layout, texts (phase 10)
void PlaceInterface();
// Brings the interface around an object up to date, before its place is read.
void PlaceAround(const SceneObject& object);
// Where its anchors and its pivot put an interface object in its parent's space: its local position,
// read and written. Whoever changes a rectangle tells its object (`SceneObject::Moved`).
Vec2 PlaceOfRect(const UiRect& rect);
void PlaceRect(UiRect& rect, Vec2 place);

// walking/
void Walk(float seconds);

// drawing/
void Draw();
void SaveShot(const std::string& path);
void AddToStrip(const std::string& folder, double time); // the finished frame
void SaveStrip();                                        // what isn't on a full sheet yet

// sound/
void OpenSound(bool device);
void CloseSound();
void PauseSound(bool paused); // while the window is minimised
void Sound();                 // once a frame

}
