#pragma once

namespace ORVO {

class SceneObject;
class WorldUI;

// The display around the world, with the dialogs that each area of the game has there.
WorldUI& BuildWorldDisplay(SceneObject& canvas);

}
