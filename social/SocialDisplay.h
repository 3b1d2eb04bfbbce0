#pragma once

namespace ORVO {

class SceneObject;
class WorldUI;

// The dialogs of the world that have to do with the player rather than with the house: settings, lives,
// presents, messages and questions. They open from their buttons or at their turn of a visit's start.
void BuildSocialDisplay(SceneObject& canvas, WorldUI& display);

}
