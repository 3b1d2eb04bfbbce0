#pragma once

namespace ORVO {

struct Sprite;
class SceneObject;
class SpriteRenderer;

}

namespace ORVO::Match3 {

class Match3AssetsList;

// What each kind of element adds to the catalogue, from the files beside their classes.
void AddTiles(Match3AssetsList& assets);
void AddColorBlocks(Match3AssetsList& assets);
void AddLayeredBlocks(Match3AssetsList& assets);
void AddCollectableBlocks(Match3AssetsList& assets);
void AddBoosters(Match3AssetsList& assets);
void AddOverlays(Match3AssetsList& assets);
void AddRopesAndWalls(Match3AssetsList& assets);

constexpr int FloorOrder = -50; // what lies on the floor counts upward from here, pieces start at 0

// Pictures of the board are drawn at 128 pixels a cell, so this is how large they are on it.
void ShowPicture(SpriteRenderer& renderer, const Sprite* picture);
SpriteRenderer& AddPicture(SceneObject& parent, const char* name, const char* picture, int order);

}
