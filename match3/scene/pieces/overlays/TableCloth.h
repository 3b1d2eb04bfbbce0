#pragma once

#include "match3/model/BlockInternal.h"
#include "match3/model/Visuals.h"
#include "platform/SceneObject.h"
#include "platform/Tween.h"

#include <vector>

namespace ORVO {

class Label;
class SpriteRenderer;

}

namespace ORVO::Match3 {

class Tile;

// Covers a table with a pie on it, which is filled with pieces of one colour. When it is full the cloth rolls
// up, and its tiles are free.
class TableCloth : public Component, public VisualTableCloth {
public:
    Ref<SpriteRenderer> ClothSprite, Checks, RollSprite, BlockRenderer, Filling;
    Ref<SceneObject> FloaterTarget; // the pie: collected pictures fly there
    Ref<Label> CounterText;
    int CrumbOrder = 0;

    void SetOnTiles(const std::vector<Ref<Tile>>& tiles, TableClothInternal& cloth);
    void FloaterTargetReached();

private:
    void ShowCount();
    void SpawnCrumbs(double rollTime);
    Routine RollUp();
    std::vector<Ref<Tile>> tiles;
    TableClothInternal* tableClothInternal = nullptr;
    Vec2 size;
    Tween punch; // of the pie
};

}
