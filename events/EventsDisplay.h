#pragma once

namespace ORVO {

class SceneObject;
class WorldUI;

// What the events have around the house: a badge for each kind that runs, and its dialog, which a visit's
// start opens once by itself.
void BuildEventsDisplay(SceneObject& canvas, WorldUI& display);

}
