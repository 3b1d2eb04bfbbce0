#pragma once

namespace ORVO {

class InputStage;

// Passes on what the window has to tell.
void ReadWindowEvents(InputStage& stage);

// The field that takes the text lies there, in pixels from the bottom left; for the keyboards and lists
// of characters that systems show beside it.
void BeginTextInput(float x, float y, float width, float height);
void EndTextInput();

}
