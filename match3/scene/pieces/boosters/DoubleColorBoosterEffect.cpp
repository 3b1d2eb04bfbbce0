/*
 * Plays two swapped fireflies as one blast. Activate puts the effect midway between them, makes
 * both its children and starts their dance; Play runs beside that as a coroutine, in step with it
 * only through DanceTime. After the sparkles it counts the goals, removes both fireflies and sends
 * the shock wave. Input and tiles stay locked until the wave is over, and then the grid is
 * updated.
 */
#include "match3/scene/pieces/boosters/DoubleColorBoosterEffect.h"

#include "kit/Layers.h"
#include "kit/audio/AudioManager.h"
#include "match3/model/Goals.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/board/BoardEffects.h"
#include "match3/scene/pieces/boosters/ColorBooster.h"
#include "match3/scene/pieces/boosters/RippleEffect.h"
#include "match3/scene/pieces/boosters/ShockWave.h"
#include "match3/scene/pieces/tiles/Tile.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "session/Match3GameData.h"

namespace ORVO::Match3 {

namespace {

// Seconds until they meet: 0.46 on the way out and 0.69 back. Play waits the same 1.15 in eight
// parts, so the blast comes as they touch.
constexpr float DanceTime = 1.15f;

// Each on its side, nearer and nearer, while everything turns faster.
void Dance(ColorBooster& firefly, SceneObject& centre, float side) {
    SceneObject& object = firefly.Object();
    object.SetParent(&centre);
    firefly.BlockSpriteRenderer->Layer = Layers::Match3Effects;
    firefly.Animator->SetBool("Flying", true);
    Sequence(object)
        .Append(MoveLocalTo(object, {side * 1.3f, 0}, DanceTime * 0.4).With(Ease::OutSine))
        .Append(MoveLocalTo(object, {}, DanceTime * 0.6).With(Ease::InCubic));
    ScaleTo(object, 1.3f, DanceTime).With(Ease::InOutSine);
}

}

void DoubleColorBoosterEffect::Activate(ColorBooster& first, ColorBooster& second, const ScoreMatch& match) {
    SceneObject& self = Object();
    Vec3 one = first.Object().Position(), other = second.Object().Position();
    self.SetPosition(Mix(one, other, 0.5f));
    // The one further left keeps to the left. If one is above the other, X is equal and the first
    // goes right.
    float side = one.X < other.X ? -1 : 1;
    Dance(first, self, side);
    Dance(second, self, -side);
    RotateTo(self, {0, 0, 720}, DanceTime).With(Ease::InSine);
    Start(Play(first, second, match));
}

// Takes Refs and a copy of the match, since it runs on after the caller has returned and a firefly
// may be gone after a wait.
Routine DoubleColorBoosterEffect::Play(Ref<ColorBooster> first, Ref<ColorBooster> second, ScoreMatch match) {
    BoardHost& host = Host();
    LevelInternal& level = host.Board();
    BusyCounter::Guard input = host.AddInputLock("two colour boosters");
    BusyCounter::Guard busy = host.Acting.Take("two colour boosters");
    TileLock lock(level, match.MatchedTiles);
    constexpr int sparks = 8; // fly off them, more and more
    for (int i = 0; i < sparks; ++i) {
        co_await Seconds(DanceTime / sparks);
        for (const Ref<ColorBooster>& firefly : {first, second})
            if (firefly)
                host.Effects->Play(BoardEffects::Sparkle, firefly->Object().Position(), Color::Hex(0xFFE9A0),
                                   0.4f + 0.6f * float(i) / sparks);
    }

    Vec3 place = Object().Position();
    if (RippleEffect::Instance)
        RippleEffect::Instance->SpawnRipple(place, RippleRadius, RippleStrength);
    host.Effects->Play(BoardEffects::Blast, place);
    AudioManager::Play("boosters/firefly-explode");
    for (const Ref<ColorBooster>& firefly : {first, second})
        if (firefly)
            CollectGoal(level, GoalType::ColorBooster, firefly.Get());
    // Two more for the fireflies themselves: 60 affected tiles count as 62.
    int tilesHit = int(match.AffectedTiles.size()) + 2;
    Match3GameData::Stats->ColorBoosterTilesHit += tilesHit;
    host.ColorBoosterHits(place, tilesHit);
    host.ColorBoostersMet(place);
    TileList area = match.AffectedTiles;
    area.insert(area.end(), match.UnDestroyedBlockDestroyedGrass.begin(),
                match.UnDestroyedBlockDestroyedGrass.end());
    TileLock areaLock(level, area);
    for (TileInternal* tile : match.MatchedTiles) {
        ViewOf(*tile).Glow(0);
        tile->RemoveBlock();
    }
    for (const Ref<ColorBooster>& firefly : {first, second})
        if (firefly)
            firefly->SafeDestroy(0);
    SendShockWaveOverBoard(place, match.AffectedTiles, match.UnDestroyedBlockDestroyedGrass);
    // The wave needs 0.9 of this time, 0.36 of 0.4 seconds, so its last hit lands before the tiles
    // are let go.
    co_await Seconds(BlastTime);
    // Released by hand, or they would still be held while UpdateGrid runs.
    areaLock.Release();
    lock.Release();
    busy.Release();
    input.Release();
    host.UpdateGrid();
    Object().Destroy();
}

}
