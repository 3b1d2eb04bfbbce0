/*
 * Sets off the door animation and its sound; the clips report back through events, one of which
 * switches the object off.
 */
#include "app/LoadingDoors.h"

#include "app/audio/AudioManager.h"
#include "platform/Animator.h"
#include "platform/Engine.h"
#include "platform/Scenes.h"

namespace ORVO {

void LoadingDoors::Open() {
    DoorAnimator->SetTrigger("Open");
    if (AudioManager::Instance)
        AudioManager::Instance->PlayEffect(OpenAudio);
}

void LoadingDoors::Close() {
    // DisableObject may have switched the object off after an earlier clip, so it is made active
    // before the trigger is set.
    Object().SetActive(true);
    DoorAnimator->SetTrigger("Close");
    if (AudioManager::Instance)
        AudioManager::Instance->PlayEffect(CloseAudio);
}

void LoadingDoors::ListClipEvents(ClipEvents& events) {
    events.Needs("DisableObject", [this] {
        Object().SetActive(false);
        Engine::Shoot(Scenes::ActiveName()); // now there is something to see
    });
    events.Knows("PlayBlinkSound", [this] {
        if (AudioManager::Instance)
            AudioManager::Instance->PlayEffect(BlinkAudio);
    });
}

}
