#pragma once

#include "platform/SceneObject.h"

#include <string>
#include <string_view>

namespace ORVO {

// A sound or a piece of music, rendered from its notes in assets/sounds when the game is built. Its
// name is that of the file and its own: "interface/coin".
struct AudioClip {
    std::string Name;
    float Length = 0; // seconds
};

namespace AudioClips {

const AudioClip* Find(std::string_view name); // none when unknown

}

// Volumes in decibels, under the names "masterVol", "musicVol" and "effectsVol"; "musicHush" is how far the
// music steps back for a moment.
namespace Mixer {

void Set(std::string_view name, float decibels);
float Get(std::string_view name);

}

// Plays one clip at a time, and short ones over it. Switching it or its object off stops it.
class AudioSource : public Component {
public:
    enum class Group { Effects, Music };

    const AudioClip* Clip = nullptr;
    Group PlaysIn = Group::Effects;
    float Volume = 1;
    float Pitch = 1; // played at 0.05 to 3
    bool Loops = false;
    bool PlayOnEnable = false;
    float Spread = 0;      // degrees between the sides of a stereo sound; this machine's device doesn't ask
    float From = 0;        // seconds into the clip at which it begins
    float HeardWithin = 0; // of an object in the world: fades to nothing at this distance; 0 = everywhere

    void Play();
    void PlayOnce(const AudioClip* clip, float volume = 1);
    void Stop();
    // Until length ÷ pitch has passed on the real clock, also without a sound device.
    bool IsPlaying() const;
    float At() const; // seconds into the clip

    ~AudioSource() override;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnUpdate() override;

private:
    friend class SoundMixer; // platform/sound/
    float Speed() const;
    double Heard() const; // seconds of the clip, however fast

    const AudioClip* playing = nullptr;
    double heard = 0, since = 0; // at that time; the pitch may change on the way
};

// Where sounds of the world are heard from; one in each scene.
class AudioListener : public Component {
public:
    static AudioListener* Current(); // the newest that is on

protected:
    void OnEnable() override;
};

}
