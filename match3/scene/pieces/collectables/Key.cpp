/*
 * Sends a key to a lock and takes a layer off it on arrival. PlayDestroyAnimation must take its
 * place among the flying keys before ChooseLock counts them, because the count is meant to include
 * this key. OnDestroyAnimationEnd gives the place back and deals the hit.
 */
#include "match3/scene/pieces/collectables/Key.h"

#include "kit/Layers.h"
#include "kit/audio/AudioManager.h"
#include "match3/model/Hits.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/overlays/Blocker.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"

namespace ORVO::Match3 {

// Each key in flight has a layer of its own: those of the first lock go to the first keys.
void Key::ChooseLock() {
    // With locks of 2 and 3 layers and this as the third key in flight, the first lock is too
    // small for 3, so 1 is left over and the second lock is chosen.
    int keys = Host().FlyingKeys.Count();
    for (Point location : Host().Board().Locks) {
        TileInternal* tile = Host().Board().Grid.At(location);
        BlockerInternal* lock = tile ? tile->GetBlocker(BlockerType::Lock) : nullptr;
        if (!lock || !lock->Blocker)
            continue;
        if (lock->Layers >= keys) {
            targetTile = tile;
            targetLock = lock;
            return;
        }
        keys -= lock->Layers;
    }
}

void Key::PlayDestroyAnimation() {
    flying = Host().FlyingKeys.Take("key");
    AudioManager::Play("elements/key");
    StartDestroyAnimation("Custom");
    ForgetTile();
    BlockSpriteRenderer->Layer = Layers::Match3Effects;
    ChooseLock();
    // Without a lock to fly to, the key ends at once and deals no hit.
    if (!targetLock)
        return OnDestroyAnimationEnd();
    Vec3 goal = static_cast<Blocker*>(targetLock->Blocker)->Object().Position();
    Sequence(*this)
        .Append(MoveTo(Object(), goal, Distance(Object().Position(), goal) * 0.1).With(Ease::OutSine))
        .Call([this] { Animator->SetTrigger("Custom"); })
        .Pause(0.3)
        .Call([this] { OnDestroyAnimationEnd(); });
}

void Key::OnDestroyAnimationEnd() {
    Block::OnDestroyAnimationEnd();
    flying.Release();
    if (!targetLock)
        return;
    std::vector<ScoreHit> hits;
    TileList fireworks;
    TakeHitLock(*targetTile, targetLock, {Host().Board(), hits, fireworks});
    Host().UpdateGrid();
}

}
