#pragma once

namespace ORVO {

class SceneObject;
class WorldUI;

// What sells and explains the pass: above the star pass in the house, and above the shop.
void BuildSeasonPass(SceneObject& canvas);
// The star pass around the house: its badge, its ladder, and what a season's beginning and end have to tell.
void BuildStarPassDisplay(SceneObject& canvas, WorldUI& display);

}
