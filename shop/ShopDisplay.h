#pragma once

namespace ORVO {

class SceneObject;
class WorldUI;

// Where the shop stands. Its own sheet outlives scenes, so that it opens in the house and in levels.
void BuildShop(SceneObject& canvas);
// What it has around the house: the offers, and the word that a late purchase has come.
void BuildShopDisplay(SceneObject& canvas, WorldUI& display);

}
