/*
 * Animates the hop and the escape over the top, where the butterfly flies up and to the right,
 * fades and is destroyed.
 */
#include "match3/scene/pieces/collectables/Butterfly.h"

#include "kit/audio/AudioManager.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"

namespace ORVO::Match3 {

void Butterfly::PlayHop() {
    Animator->SetTrigger("CustomIdle");
    AudioManager::Play("elements/butterfly");
}

void Butterfly::JumpOut() {
    // Leaves its tile at once, while the picture stays for the pause of 0.5 and the flight of
    // 0.825 seconds.
    ForgetTile();
    BlockInternal->BlockState = BlockState::Matching;
    SceneObject& self = Object();
    Vec3 away = self.Position() + Vec3(0.6f, 1.6f);
    Sequence(*this)
        .Pause(HopPause)
        .Call([this] { PlayHop(); })
        .Append(MoveTo(self, away, HopTime * 1.5).With(Ease::InOutSine))
        .Join(FadeTo(*BlockSpriteRenderer, 0, HopTime * 1.5).With(Ease::InCubic))
        .Call([this] { SafeDestroy(0); });
}

}
