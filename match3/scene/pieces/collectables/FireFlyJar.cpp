/*
 * Keeps the number of visible bees equal to the layers of the model.
 */
#include "match3/scene/pieces/collectables/FireFlyJar.h"

#include "kit/audio/AudioManager.h"

namespace ORVO::Match3 {

// Only hides bees, from the end of the list; a higher amount than there are changes nothing.
void FireFlyJar::KeepBees(int amount) {
    for (; int(Bees.size()) > amount; Bees.pop_back())
        Bees.back()->SetActive(false);
}

void FireFlyJar::Show(const Match3::BlockInternal& block) { KeepBees(block.Layers); }

void FireFlyJar::LowerAmount() {
    KeepBees(BlockInternal->Layers);
    AudioManager::Play("elements/bee");
}

// Its fireflies have been counted one by one.
void FireFlyJar::PlayDestroyAnimation() {
    AudioManager::Play(DestroySound);
    StartDestroyAnimation("Destroy");
}

}
