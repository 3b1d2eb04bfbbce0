#pragma once

#include "platform/Audio.h"
#include "platform/Signal.h"

#include <AL/alc.h>
#include <map>
#include <memory>
#include <vector>

namespace ORVO {

// Everything that can be heard at the moment. A source keeps its own time and does not need it: where
// nothing can be heard, nothing is mixed, and the game is none the wiser.
class SoundMixer {
public:
    static SoundMixer& Get();

    // `Inside` mixes without a sound device, a frame's worth each frame.
    enum class Output { None, Device, Inside };
    void Open(Output output);
    void Close();
    bool IsOpen() const { return context; }

    void Play(AudioSource& source, const AudioClip& clip, float volume, bool alone);
    Signal<const AudioSource&, const AudioClip&> Heard; // each that begins aloud, also without a device
    void Stop(const AudioSource& source);
    void Pause(bool paused);
    void Update(); // once a frame: volumes, pitches, and who has finished

    // What was mixed inside since the last call: left and right in turn, 44100 a second.
    std::vector<float> TakeMixed() { return std::exchange(mixed, {}); }

private:
    struct Stream;
    struct Voice {
        Ref<AudioSource> Source;
        float Volume = 1;
        bool Alone = false;            // the source's own clip, not one played over it
        bool Leaving = false;          // already silent; ending at once would be heard as a click
        unsigned Number = 0;           // of OpenAL
        std::unique_ptr<Stream> Music; // what is long is read while it plays
    };
    float GainOf(const AudioSource& source) const;
    unsigned BufferOf(const AudioClip& clip);
    static bool Feed(Voice& voice); // false when there is nothing left to play
    static void Delete(Voice& voice);
    void MixInside();

    ALCdevice* device = nullptr;
    ALCcontext* context = nullptr;
    std::vector<Voice> voices;
    std::map<const AudioClip*, unsigned> buffers;
    std::vector<float> mixed;
    bool inside = false;
    double mixedUntil = 0;
};

}
