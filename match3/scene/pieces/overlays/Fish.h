#pragma once

#include "platform/SceneObject.h"

namespace ORVO::Match3 {

class Tile;

// Swims about in the water of the board, for no reason at all.
class Fish : public Component {
public:
    void SpawnOnTile(Tile& tile);

protected:
    void OnUpdate() override;

private:
    void FindNewTargetLocation();
    Ref<Tile> currentTile;
    Vec3 targetLocation;
    float speed = 0.3f;
    double swumUntil = 0; // in game time
};

}
