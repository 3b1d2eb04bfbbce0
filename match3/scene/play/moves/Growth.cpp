/*
 * Shows how honey, ivy and fly traps grow after a move that left them alone. Each function asks
 * the rules for the outcome, which is in the model already, and brings the views in line with it.
 * Only honey takes time, so it alone is a routine.
 */
#include "match3/scene/play/moves/Growth.h"

#include "match3/model/Growth.h"
#include "match3/scene/pieces/overlays/Honey.h"
#include "match3/scene/pieces/overlays/Ivy.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "match3/scene/play/Match3Game.h"

namespace ORVO::Match3 {

Routine GrowHoney(Match3Game& game, std::shared_ptr<ScoreMove> move) {
    std::optional<HoneyGrowth> growth = GrowHoneyIfNoneWasRemoved(*move, true);
    if (!growth)
        co_return;
    // The rules have it already: the player gets the board when it can be seen.
    BusyCounter::Guard busy = game.Acting.Take("honey");
    co_await Seconds(1);
    TileInternal& tile = *growth->NeighbourTile;
    // Much can happen in that second. The view is made only if the same honey still lies there and
    // has none yet.
    if (tile.GetBlocker(BlockerType::Honey) == growth->Honey && !growth->Honey->Blocker) {
        Host().CountBlockerSpawned();
        ViewOf(tile).SpawnBlocker(*growth->Honey);
        if (auto* honey = static_cast<Honey*>(growth->Honey->Blocker)) {
            honey->PlayAppearAnimation(growth->HoneyTile->Location);
            // The player needn't wait for the animation. The tile itself stays marked as
            // overgrowing until the end, also when no view was made.
            busy.Release();
            co_await Seconds(Honey::GrowTime);
        }
    }
    tile.SetOvergrownInProcess(false); // from now on it can be hit
}

void GrowIvy(const ScoreMove& move) {
    for (const IvyGrowth& growth : GrowIvyIfNoneWasRemoved(move, true)) {
        Tile& tile = ViewOf(*growth.tile);
        // Ivy that was already there gets its lock back; elsewhere new ivy is laid and counted.
        if (growth.addLock) {
            if (tile.Ivy)
                tile.Ivy->SetLocked(true);
        } else {
            Host().CountBlockerSpawned();
            tile.SetIvy(false);
        }
        growth.tile->RemoveLock(); // that the rules have left on it
    }
}

void CloseFlyTraps(const ScoreMove& move) {
    // The rules have changed the layers already; only a trap with a view needs a new image.
    for (const BlockerInternal* trap : CloseFlyTrapIfWasNotHit(move, true))
        if (trap->Blocker)
            static_cast<Blocker*>(trap->Blocker)->SetLayersAndImage(trap->Layers);
}

}
