/*
 * Shows a plant by its stage and throws its fruit. Stage three takes two guards, and the event in
 * its clip puts the tile on the host's list of activated growers. SpawnBlocks then swaps the first
 * guard for one on spawning, sends the fruit off and gives everything back once the throws are
 * over.
 */
#include "match3/scene/pieces/tiles/GrowingTile.h"

#include "kit/audio/AudioManager.h"
#include "match3/model/Spawning.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/blocks/BlockManager.h"
#include "match3/scene/pieces/board/Match3AssetsList.h"
#include "match3/scene/pieces/tiles/TileLock.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "session/Match3GameData.h"

namespace ORVO::Match3 {

void GrowingTile::Setup(Match3::TileInternal& tile) {
    Tile::Setup(tile);
    // The order falls as Y rises: row 2 gets 8, row 5 gets 5.
    if (auto* picture = Object().GetInChildren<SpriteRenderer>())
        picture->Order = 10 - tile.Location.Y;
    ShowStage(tile.GetGrowerStage());
}

void GrowingTile::ShowStage(int stage) {
    currentStage = stage;
    Get<Animator>()->SetInt("GrowerStage", stage);
    if (stage == 3) { // the player waits for what it throws
        triggered = Host().TriggeredGrowers.Take("grower");
        input = Host().AddInputLock("grower");
    }
}

void GrowingTile::IncreaseStage() {
    AudioManager::Play("elements/grow");
    ShowStage(currentStage + 1);
}

void GrowingTile::ListClipEvents(ClipEvents& events) {
    events.Needs("ReadyToSpawn", [this] { Host().ActivatedGrowers.push_back(this); });
}

bool GrowingTile::TryToThrow() { return SpawnGrowingBlocks(Host().Board(), *TileInternal); }

void GrowingTile::SpawnBlocks(const std::vector<VisualTile*>& targets) {
    BoardHost& host = Host();
    triggered.Release();
    // ReleaseInput may have given the lock back while the plant was waiting, so it is taken again
    // for the flight.
    if (!input.Held())
        input = host.AddInputLock("grower");
    BusyCounter::Guard spawning = host.LockedForSpawning.Take("grower");
    AudioManager::Play("elements/grown");
    Get<Animator>()->SetTrigger("ResetGrower");
    ShowStage(0);

    constexpr float secondsPerUnit = 0.1f;
    const Template* asset = Match3AssetsList::Instance().GetAsset("GrowerFruit");
    // Each landing callback keeps its own copy of this model, so it outlives this method.
    BlockInternal fruit(BlockType::ColorBlock, true, 0, TileInternal->GetGrowerColor());
    Sequence throws(*this);
    for (VisualTile* target : targets) {
        Tile& tile = static_cast<Tile&>(*target);
        Ref<SceneObject> flying = asset->Copy(host.BlockObjectParent.Get());
        flying->SetPosition(Object().Position());
        Vec3 goal = tile.Object().Position();
        // Taken before the flight, so that nothing moves or drops into the target while the fruit
        // is in the air.
        TileLock lock(host.Board(), *tile.TileInternal);
        // A target 3 units away is reached in 0.3 seconds.
        double seconds = Distance(Object().Position(), goal) * secondsPerUnit;
        Sequence one(*this);
        one.Append(JumpTo(*flying, goal, 1.5f, 1, seconds).With(Ease::InSine))
            .Call([&host, &tile, flying, lock, fruit]() mutable {
                lock.Release();
                host.BlockManager->Place(*tile.TileInternal, fruit, true);
                Match3GameData::Stats->CountSpawned(fruit);
                flying->Destroy();
            });
        throws.Join(one);
    }
    // With no targets this call is all there is in the sequence, so the guards are still given
    // back.
    throws.Call([this, &host, spawning]() mutable {
        input.Release();
        spawning.Release();
        host.LookForMatches();
        host.UpdateGrid();
    });
}

}
