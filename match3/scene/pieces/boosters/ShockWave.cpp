#include "match3/scene/pieces/boosters/ShockWave.h"

#include "match3/model/Hits.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Tween.h"

namespace ORVO::Match3 {

void SendShockWave(Vec3 origin, float blastSpeed, const TileList& affected, const TileList& groundOnly) {
    BoardHost& host = Host();
    auto send = [&](TileInternal* tile, auto hit) {
        float delay = Distance(origin, ViewOf(*tile).Object().Position()) / blastSpeed;
        ViewOf(*tile).Glow(delay);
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

}
