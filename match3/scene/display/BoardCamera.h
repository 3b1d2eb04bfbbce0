#pragma once

#include "platform/SceneObject.h"
#include "platform/Tween.h"

namespace ORVO::Match3 {

// Sits on the level's camera. Board and bars always fit, also into a window that has just been made narrow,
// and the board makes room for the words of a lesson.
class BoardCamera : public Component {
public:
    // The board moves to the left side of the screen, and back to its middle.
    void StepAside(bool aside);
    // What is free to its right then, in units of the canvas.
    float RoomBeside() const;
    // It rises, as far as there is room, above a window that covers so much of the canvas from below.
    void KeepAbove(float window);

protected:
    void OnLateUpdate() override;

private:
    float BoardWidth() const; // with its frame, in cells
    float aside = 0;          // from 0 to 1
    float covered = 0;        // from below, in units of the canvas
    Tween step, lift;
    float words = 0; // the part of the height that a lesson's take; below 0 along the lower edge
};

}
