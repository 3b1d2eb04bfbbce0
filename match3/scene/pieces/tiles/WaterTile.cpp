/*
 * On average one tile in four tries for a fish when it starts. It gets one only if a direct
 * neighbour is water too, or a tunnel over water; the search ends at the first such neighbour, so
 * there is at most one fish per tile.
 */
#include "match3/scene/pieces/tiles/WaterTile.h"

#include "match3/model/BoardQueries.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/overlays/Fish.h"
#include "platform/EngineRandom.h"

namespace ORVO::Match3 {

void WaterTile::OnStart() {
    const Template* asset = Match3AssetsList::Instance().GetAsset("Fish");
    if (!TileInternal || !asset || EngineRandom::Real(0, 1) >= 0.25f)
        return;
    BoardHost& host = Host();
    for (const Match3::TileInternal* next : GetDirectNeighbourTiles(host.Board().Grid, *TileInternal))
        if (next && (next->IsWaterTile() || (next->IsTunnelTile() && next->OverWater)))
            return asset->Copy<Fish>(host.FishObjectParent.Get()).SpawnOnTile(*this); // it has room to swim
}

}
