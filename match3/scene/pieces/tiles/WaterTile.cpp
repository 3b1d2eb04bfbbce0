#include "match3/scene/pieces/tiles/WaterTile.h"

#include "match3/model/BoardQueries.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/overlays/Fish.h"
#include "match3/scene/play/Match3Game.h"
#include "platform/EngineRandom.h"

namespace ORVO::Match3 {

void WaterTile::OnStart() {
    const Template* asset = Match3AssetsList::Instance().GetAsset("Fish");
    if (!TileInternal || !asset || EngineRandom::Real(0, 1) >= 0.25f)
        return;
    Match3Game& game = *Match3Game::Instance;
    for (const Match3::TileInternal* next : GetDirectNeighbourTiles(game.Board().Grid, *TileInternal))
        if (next && (next->IsWaterTile() || (next->IsTunnelTile() && next->OverWater)))
            return asset->Copy<Fish>(game.FishObjectParent.Get()).SpawnOnTile(*this); // it has room to swim
}

}
