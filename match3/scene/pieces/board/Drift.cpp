/*
 * Builds the movement of an object from one tile to another: it glides to a neighbour, diagonal
 * ones included, and otherwise shrinks away and grows again at the goal.
 */
#include "match3/scene/pieces/board/Drift.h"

#include "match3/scene/pieces/tiles/Tile.h"

#include <cstdlib>

namespace ORVO::Match3 {

Sequence Drift(SceneObject& object, const Tile& from, const Tile& to) {
    Point way = to.TileInternal->Location - from.TileInternal->Location;
    Vec3 goal = to.Object().Position();
    Sequence drift(object);
    if (std::abs(way.X) <= 1 && std::abs(way.Y) <= 1) {
        drift.Append(MoveTo(object, goal, DriftTime).With(Ease::InOutSine));
        return drift;
    }
    // Read before the shrinking starts, so that it comes back at its former size.
    float scale = object.LocalScale().X;
    // Half the time for each part, so both ways take DriftTime. The jump comes between them, at
    // scale 0, where it can't be seen.
    drift.Append(ScaleTo(object, 0, DriftTime / 2))
        .Call([&object, goal] { object.SetPosition(goal); })
        .Append(ScaleTo(object, scale, DriftTime / 2));
    return drift;
}

}
