#pragma once

#include "platform/Audio.h"
#include "platform/Curve.h"

#include <string>
#include <string_view>
#include <vector>

namespace ORVO {

// A number from a range: a new one each time when it is random, else always the larger end.
struct MinMaxValue {
    float MinValue = 0, MaxValue = 1;
    bool Random = false;
    float Value() const;
};

enum class AudioAssetPlayMode { Single, ListLoop, ListCapped, Random };
enum class AudioAssetLoopMode { Once, LoopCount, Loop };

// A sound as a designer means it: which clips, how often, how loud, and what to do when it is asked for
// many times at once.
struct AudioAsset {
    std::string Name;
    AudioAssetPlayMode PlayMode = AudioAssetPlayMode::Single;
    std::vector<const AudioClip*> AudioClips;
    AudioAssetLoopMode LoopMode = AudioAssetLoopMode::Once;
    int LoopCount = 0;
    bool RandomStartDelay = false;
    float RandomStartDelayMin = 0, RandomStartDelayMax = 1;
    float StartDelay = 0;
    float FadeIn = 0, FadeOut = 0;
    float Hush = 0;        // by so many dB the music steps back meanwhile
    float Cooldown = 0;    // least time between two starts
    int MaxInstances = 0;  // at once; 0 = any number
    bool Stealing = false; // at that limit the oldest one starts again
    MinMaxValue Volume, Pitch;
    MinMaxValue Spread = {0, 0};
    Curve PitchOverTimeCurve; // see `AudioPlayer::DoPitchOverTime`

    int ActiveInstances = 0;
    double LastPlayTime = -1; // game time; below 0: never

    // The next clip, by the play mode. In the list modes the cursor moves before the pick.
    const AudioClip* GetAudioClip();
    float GetStartDelay() const;
    void ResetList() { clipPointer = 0; }

    // From assets/sounds/effects.txt; a clip that isn't listed there is an asset of its own, with the
    // defaults. Without even a clip there is none.
    static AudioAsset* Get(std::string_view name);

private:
    int clipPointer = 0;
};

}
