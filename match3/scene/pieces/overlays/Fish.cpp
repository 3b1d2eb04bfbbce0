/*
 * Lets a fish wander over the water in small, even strokes. SpawnOnTile has to come first, as it
 * sets the tile, target and speed that OnUpdate works with. OnUpdate turns the fish towards its
 * target and picks a new one when it is near.
 */
#include "match3/scene/pieces/overlays/Fish.h"

#include "match3/model/BoardQueries.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Engine.h"
#include "platform/EngineRandom.h"

#include <cmath>

namespace ORVO::Match3 {

static Vec3 RandomPlaceIn(const Tile& tile) {
    return tile.Object().Position() +
           Vec3(EngineRandom::Real(-0.15f, 0.15f), EngineRandom::Real(-0.15f, 0.15f));
}

void Fish::SpawnOnTile(Tile& tile) {
    currentTile = tile;
    targetLocation = RandomPlaceIn(tile);
    speed = EngineRandom::Real(0.2f, 0.35f);
    swumUntil = Time::Game();
    Object().SetPosition(targetLocation);
    Object().SetLocalRotation(Quat::AboutZ(float(EngineRandom::Below(360))));
    Object().SetLocalScale(EngineRandom::Real(0.2f, 0.35f) * 3);
}

void Fish::FindNewTargetLocation() {
    // Its own tile is in the list from the start, so there is something to pick even with no water
    // around.
    std::vector<TileInternal*> water = {currentTile->TileInternal};
    for (TileInternal* tile : GetDirectNeighbourTiles(Host().Board().Grid, *currentTile->TileInternal))
        if (tile && (tile->IsWaterTile() || (tile->IsTunnelTile() && tile->OverWater)))
            water.push_back(tile);
    currentTile = ViewOf(*EngineRandom::Pick(water));
    targetLocation = RandomPlaceIn(*currentTile);
}

// Water that has changed is painted anew, with all that lies over it. So they move together, and no more
// often than they have to.
void Fish::OnUpdate() {
    constexpr double strokes = 15; // a second
    // Time is rounded down to fifteenths: 2.05 becomes 2.0 and 2.07 becomes about 2.067. Frames
    // within the same fifteenth get zero and return.
    const double now = std::floor(Time::Game() * strokes) / strokes;
    const float passed = float(now - std::exchange(swumUntil, now));
    if (passed <= 0)
        return;
    if (Distance(Object().Position(), targetLocation) < 0.1f)
        FindNewTargetLocation();
    Vec3 way = targetLocation - Object().Position();
    Quat heading = Quat::AboutZ(std::atan2(way.Y, way.X) * 180 / Pi);
    Object().SetRotation(Slerp(Object().Rotation(), heading, passed * 1.8f));
    // It swims where it faces and not straight at the target, which bends its way into a curve.
    Object().SetPosition(Object().Position() + Object().Right() * (speed * passed));
}

}
