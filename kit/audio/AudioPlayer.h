#pragma once

#include "kit/audio/AudioAsset.h"
#include "platform/SceneObject.h"
#include "platform/Tween.h"

namespace ORVO {

// Plays one sound at a time, with its delays, fades and repetitions. Most belong to the pool of the
// `AudioManager`; one placed in a scene plays its `AudioAsset` when it starts.
class AudioPlayer : public Component {
public:
    ORVO::AudioAsset* AudioAsset = nullptr;

    void Play(ORVO::AudioAsset* asset);
    void Stop();
    // The pitch follows the asset's curve for so long: for what fills or charges meanwhile.
    void DoPitchOverTime(float time);
    bool Playing() const { return playing != nullptr; }
    ORVO::AudioAsset* PlayingAudioAsset() const { return playing; }
    double StartTime() const { return startTime; } // of the present pass, in game time
    AudioSource& Source() const;

protected:
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override { Stop(); }

private:
    void StartPass();
    void PlayPass();

    ORVO::AudioAsset* playing = nullptr;
    double startTime = 0;
    int loopCount = 0;
    float startDelay = 0;
    Tween delay, fadeIn, fadeOut, glide;
};

}
