/*
 * Passes the states of the ivy on to its animator and plays the sounds. Destroy only sets a flag
 * and starts the effects; the object itself goes when the clip sends DestroyObject, so without
 * that event it would stay on the board.
 */
#include "match3/scene/pieces/overlays/Ivy.h"

#include "kit/audio/AudioManager.h"
#include "match3/scene/pieces/BoardHost.h"
#include "match3/scene/pieces/board/BoardEffects.h"
#include "platform/Animator.h"

namespace ORVO::Match3 {

void Ivy::Grow() {
    Get<Animator>()->SetTrigger("Grow");
    if (Host().LevelStarted) // the level has not only been built
        AudioManager::Play("elements/ivy-spread");
}

void Ivy::SetLocked(bool locked, bool playAudio) {
    Locked = locked;
    Get<Animator>()->SetBool("Locked", locked);
    if (playAudio)
        AudioManager::Play(locked ? "elements/ivy-grow" : "elements/ivy");
}

void Ivy::Destroy() {
    Get<Animator>()->SetBool("Destroyed", true);
    AudioManager::Play("elements/ivy");
    Host().Effects->Play(BoardEffects::Grass, Object().Position());
}

void Ivy::ListClipEvents(ClipEvents& events) {
    events.Knows("DestroyObject", [this] { Object().Destroy(); });
}

}
