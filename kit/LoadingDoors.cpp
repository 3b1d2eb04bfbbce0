#include "kit/LoadingDoors.h"

#include "kit/audio/AudioManager.h"
#include "platform/Animator.h"
#include "platform/Drawing.h"
#include "platform/Engine.h"
#include "platform/Scenes.h"

namespace ORVO {

void LoadingDoors::Open() {
    opens = true;
    if (AwaitsAnswer)
        AwaitsAnswer->SetActive(false); // only pictures are missing
    if (Object().IsActiveInScene())
        Sprites::HideLoading(true);
    OnUpdate(); // at once, if nothing is missing
}

void LoadingDoors::OnUpdate() {
    if (!opens || !Sprites::AreLoaded())
        return;
    opens = shut = false;
    Sprites::HideLoading(false);
    DoorAnimator->SetTrigger("Open");
    AudioManager::Play(OpenAudio);
}

void LoadingDoors::Close() {
    opens = false;
    shut = true;
    if (AwaitsAnswer)
        AwaitsAnswer->SetActive(true);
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
