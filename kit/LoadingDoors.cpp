#include "kit/LoadingDoors.h"

#include "kit/audio/AudioManager.h"
#include "platform/Animator.h"
#include "platform/Engine.h"
#include "platform/Scenes.h"

namespace ORVO {

void LoadingDoors::Open() {
    DoorAnimator->SetTrigger("Open");
    AudioManager::Play(OpenAudio);
}

void LoadingDoors::Close() {
    Object().SetActive(true);
    DoorAnimator->SetTrigger("Close");
    DoorAnimator->Advance(0); // or the first picture shows them closed
    AudioManager::Play(CloseAudio);
}

void LoadingDoors::ListClipEvents(ClipEvents& events) {
    events.Needs("DisableObject", [this] {
        Object().SetActive(false);
        Engine::Shoot(Scenes::ActiveName()); // now there is something to see
    });
    events.Knows("PlayBlinkSound", [this] { AudioManager::Play(BlinkAudio); });
}

}
