/*
 * Brings a booster onto the board and blows it up. Appear marks it as new, the first tile it is
 * put on is locked, and an event at the end of its clip opens that tile again. Explode works out
 * the affected tiles, locks them and sends the wave, while a routine of the host holds the lock
 * until the blast is over.
 */
#include "match3/scene/pieces/boosters/Booster.h"

#include "base/Text.h"
#include "kit/audio/AudioManager.h"
#include "match3/model/AffectedFields.h"
#include "match3/model/Goals.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/board/BoardEffects.h"
#include "match3/scene/pieces/boosters/RippleEffect.h"
#include "match3/scene/pieces/boosters/ShockWave.h"
#include "match3/scene/pieces/overlays/Bubble.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Animator.h"
#include "session/Match3GameData.h"

namespace ORVO::Match3 {

// --- Coming ---

void Booster::Appear() {
    Block::Appear();
    spawning = true;
    ++Match3GameData::Stats->BoostersSpawned[Radius];
    AudioManager::Play(Radius > 2 ? "boosters/create-2" : "boosters/create");
}

void Booster::OnBlockOnTile(Tile& tile) {
    // Clears the mark as it asks, so a later move to another tile takes no lock.
    if (std::exchange(spawning, false))
        spawnLock = TileLock(Host().Board(), *tile.TileInternal);
}

void Booster::ListClipEvents(ClipEvents& events) {
    Block::ListClipEvents(events);
    events.Needs("OnBoosterSpawnAnimationEnd", [this] { OnBoosterSpawnAnimationEnd(); });
}

void Booster::OnBoosterSpawnAnimationEnd() {
    // The lock may be gone already, when the booster was set off or recycled during the clip.
    if (!spawnLock.Held())
        return;
    spawnLock.Release();
    Host().UpdateGrid();
    Host().BoosterAppeared(*this);
}

// --- Going ---

namespace {

// The view goes back to the factory long before the blast is over.
Routine PlayExplosion(std::shared_ptr<LevelInternal> level, TileLock area) {
    // The lock and the shared pointer belong to the routine, so the level outlives the wait. When
    // the host has another board by then, that one is left alone.
    BoardHost& host = Host();
    co_await Seconds(BlastTime);
    area.Release();
    if (&host.Board() == level.get())
        host.UpdateGrid();
}

}

void Booster::Explode(LevelInternal& level, TileInternal*) {
    BoardHost& host = Host();
    TileInternal& tile = *BlockInternal->CurrentTile;
    // Kept from the start, as the wave still needs the place after the booster has forgotten its
    // tile.
    Vec3 place = Object().Position();
    ++Match3GameData::Stats->BoostersTriggered[Radius];
    host.BoosterSetOff(*this);
    if (RippleEffect::Instance)
        RippleEffect::Instance->SpawnRipple(place, ShockWaveRadius, ShockWaveStrength);

    ScoreMatch blast{MatchType::Booster, {&tile}};
    GetAllBoosterAffectedTiles(level, blast, tile, false, true);
    // Its own tile, the affected ones, and those where the blast reaches just the grass below a
    // block that stays. They are locked before the block is removed, so that its place is not
    // filled during the blast.
    TileList area = {&tile};
    for (const TileList* part : {&blast.AffectedTiles, &blast.UnDestroyedBlockDestroyedGrass})
        area.insert(area.end(), part->begin(), part->end());
    TileLock lock(level, area);

    Tile& view = ViewOf(tile);
    tile.RemoveBlock();
    tile.RemoveBubble();
    PlayDestroyAnimation();
    if (view.Bubble) {
        CollectGoal(level, GoalType::Bubble);
        // The tile lets go of the bubble before its animation starts.
        std::exchange(view.Bubble, nullptr)->PlayMatchAnimation();
    }
    view.Glow(0);
    SendShockWave(place, BlastSpeed, blast.AffectedTiles, blast.UnDestroyedBlockDestroyedGrass);
    host.BoosterSpent(place, Radius);
    host.Start(PlayExplosion(level.shared_from_this(), std::move(lock)));
}

void Booster::PlayDestroyAnimation() {
    AudioManager::Play(Host().Finished ? "boosters/finale" : Format("boosters/explode-{0}", Radius));
    // The wave grows from 4 at radius 1 to 10 at radius 4, the blast from 0.95 to 1.4.
    Host().Effects->Play(BoardEffects::Wave, Object().Position(), PopColor, 2 * float(Radius) + 2);
    Host().Effects->Play(BoardEffects::Blast, Object().Position(), PopColor, 0.8f + 0.15f * float(Radius));
    spawnLock.Release();
    ForgetTile();
    StartDestroyAnimation("Destroy");
}

void Booster::Recycle() {
    // A pooled booster is used again, so neither the mark nor the lock may reach its next life.
    spawning = false;
    spawnLock.Release();
    Block::Recycle();
}

}
