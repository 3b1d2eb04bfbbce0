#pragma once

namespace ORVO {

// The level editor as a scene of the game.
void RegisterEditorScene();

}
