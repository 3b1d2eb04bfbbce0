/*
 * Flies a bonus to the moves counter and hands over its moves only on arrival. The block leaves
 * its tile first, then one sequence swells and lifts it for half a second, carries it over in
 * FlyTime and ends with the callback that counts and destroys.
 */
#include "match3/scene/pieces/collectables/MoveBonus.h"

#include "kit/Layers.h"
#include "kit/audio/AudioManager.h"
#include "match3/scene/pieces/BoardHost.h"
#include "platform/Drawing.h"
#include "platform/Label.h"

namespace ORVO::Match3 {

void MoveBonus::PlayDestroyAnimation() {
    AudioManager::Play(DestroySound);
    BlockInternal->BlockState = BlockState::Matching;
    ForgetTile();
    BlockSpriteRenderer->Layer = Layers::UIEffects;
    if (MoveTextRenderer)
        MoveTextRenderer->Layer = Layers::UIEffects;

    SceneObject& self = Object();
    // Read now and captured by value, so the callback needn't ask the model block after the
    // flight.
    int moves = BlockInternal->Layers;
    Sequence(*this)
        .Append(ScaleTo(self, self.LocalScale() * 1.2f, 0.5).With(Ease::InOutSine))
        .Join(MoveTo(self, self.Position() + Vec3(0.5f, 0.5f), 0.5).With(Ease::OutSine))
        .Append(JumpTo(self, Vec3(Host().MovesCounter->Position().XY()), 2, 1, FlyTime).With(Ease::InSine))
        .Join(ScaleTo(self, 0.2f, FlyTime).With(Ease::InSine))
        .Call([this, moves] {
            AudioManager::Play("elements/moves");
            Host().MovesArrived(moves);
            SafeDestroy(0);
        });
}

}
