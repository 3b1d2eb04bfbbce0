#pragma once

namespace ORVO {

class SceneObject;
class WorldUI;

// What the piggy bank has around the house. It is the last thing that a visit's start may show.
void BuildPiggyBankDisplay(SceneObject& canvas, WorldUI& display);

}
