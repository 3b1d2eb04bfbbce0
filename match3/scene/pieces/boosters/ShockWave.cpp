/*
 * Turns distance from the origin into delay: every tile gets its glow and its hit after distance
 * divided by speed. SendShockWaveOverBoard only works out the speed and leaves the rest to
 * SendShockWave.
 */
#include "match3/scene/pieces/boosters/ShockWave.h"

#include "match3/model/Hits.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Tween.h"

#include <algorithm>

namespace ORVO::Match3 {

void SendShockWave(Vec3 origin, float blastSpeed, const TileList& affected, const TileList& groundOnly) {
    BoardHost& host = Host();
    auto send = [&](TileInternal* tile, auto hit) {
        float delay = Distance(origin, ViewOf(*tile).Object().Position()) / blastSpeed;
        ViewOf(*tile).Glow(delay);
        // The hit comes later, so the level is held by a shared pointer and the tile and kind of
        // hit are copied into the call.
        After(host, delay, [level = host.Board().shared_from_this(), tile, hit] {
            std::vector<ScoreHit> hits;
            TileList fireworks;
            HitCause cause{*level, hits, fireworks};
            cause.DestroyStone = true;
            hit(*tile, cause);
        });
    };
    for (TileInternal* tile : affected)
        send(tile, [](TileInternal& hit, const HitCause& cause) { TakeHit(hit, cause); });
    for (TileInternal* tile : groundOnly)
        send(tile, [](TileInternal& hit, const HitCause& cause) {
            TakeHitBubble(hit, cause);
            TakeHitGrassOrIvy(hit, cause);
        });
}

void SendShockWaveOverBoard(Vec3 origin, const TileList& affected, const TileList& groundOnly) {
    // Starting at 1 keeps the speed above zero for empty lists. With the farthest tile 9 cells
    // away it is 9 / 0.36 = 25.
    float farthest = 1;
    for (const TileList* tiles : {&affected, &groundOnly})
        for (const TileInternal* tile : *tiles)
            farthest = std::max(farthest, Distance(origin, ViewOf(*tile).Object().Position()));
    SendShockWave(origin, farthest / (0.9f * BlastTime), affected, groundOnly);
}

}
