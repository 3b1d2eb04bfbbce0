#pragma once

namespace ORVO {

class SceneObject;
class WorldUI;

// The leaderboard in the house: its badge, its dialogs, and the prize that a visit's start hands out.
void BuildLeaderboardDisplay(SceneObject& canvas, WorldUI& display);

}
