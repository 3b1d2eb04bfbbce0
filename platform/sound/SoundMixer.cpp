#include "platform/sound/SoundMixer.h"

#include "base/Clock.h"
#include "platform/Engine.h"
#include "platform/Files.h"

#include <AL/al.h>
#include <AL/alext.h>
#include <algorithm>
#include <cmath>

namespace ORVO {

static constexpr int Rate = 44100;

SoundMixer& SoundMixer::Get() {
    static SoundMixer mixer;
    return mixer;
}

void SoundMixer::Open(Output output) {
    Close();
    if (output == Output::None)
        return;
    if (output == Output::Device)
        device = alcOpenDevice(nullptr);
    inside = !device;
    if (inside) {
        auto open = LPALCLOOPBACKOPENDEVICESOFT(alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
        device = open ? open(nullptr) : nullptr;
    }
    if (!device)
        return Log::Write("There is no sound: OpenAL can't be opened");
    const ALCint format[] = {ALC_FORMAT_CHANNELS_SOFT,
                             ALC_STEREO_SOFT,
                             ALC_FORMAT_TYPE_SOFT,
                             ALC_FLOAT_SOFT,
                             ALC_FREQUENCY,
                             Rate,
                             0};
    context = alcCreateContext(device, inside ? format : nullptr);
    if (!context || !alcMakeContextCurrent(context)) {
        Log::Write("There is no sound: OpenAL gives no context");
        return Close();
    }
    alDistanceModel(AL_NONE); // the game has its own rule
    mixedUntil = Clock::SinceStart();
}

void SoundMixer::Close() {
    if (context) {
        for (const Voice& voice : voices)
            alDeleteSources(1, &voice.Number);
        for (const auto& [clip, buffer] : buffers)
            alDeleteBuffers(1, &buffer);
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(context);
    }
    if (device)
        alcCloseDevice(device);
    context = nullptr;
    device = nullptr;
    voices.clear();
    buffers.clear();
}

// The build writes plain WAV files: 16 bits, one or two channels.
unsigned SoundMixer::BufferOf(const AudioClip& clip) {
    auto known = buffers.find(&clip);
    if (known != buffers.end())
        return known->second;
    std::string file = Assets::Read("sounds/" + clip.Name + ".wav");
    unsigned buffer = 0;
    if (file.size() > 44 && file.compare(36, 4, "data") == 0) {
        ALenum format = file[22] == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16;
        alGenBuffers(1, &buffer);
        alBufferData(buffer, format, file.data() + 44, ALsizei((file.size() - 44) / 4 * 4), Rate);
    } else
        Log::Error("The sound " + clip.Name + " can't be read");
    return buffers[&clip] = buffer;
}

float SoundMixer::GainOf(const AudioSource& source) const {
    float decibels = Mixer::Get("masterVol") +
                     Mixer::Get(source.PlaysIn == AudioSource::Group::Music ? "musicVol" : "effectsVol");
    float gain = decibels <= -80 ? 0 : std::pow(10.0f, decibels / 20) * std::max(source.Volume, 0.0f);
    if (source.HeardWithin > 0 && gain > 0)
        if (AudioListener* listener = AudioListener::Current()) {
            float distance = Distance(source.Object().Position(), listener->Object().Position());
            gain *= std::pow(Clamp01(1 - distance / source.HeardWithin), 1.5f);
        }
    return gain;
}

void SoundMixer::Play(AudioSource& source, const AudioClip& clip, float volume, bool alone) {
    if (!context)
        return;
    Voice voice{source, volume, alone};
    alGenSources(1, &voice.Number);
    if (alGetError() != AL_NO_ERROR)
        return; // hundreds sound already
    alSourcei(voice.Number, AL_BUFFER, ALint(BufferOf(clip)));
    alSourcei(voice.Number, AL_LOOPING, alone && source.Loops);
    alSourcef(voice.Number, AL_GAIN, GainOf(source) * volume);
    alSourcef(voice.Number, AL_PITCH, source.Speed());
    alSourcePlay(voice.Number);
    voices.push_back(voice);
}

void SoundMixer::Stop(const AudioSource& source) {
    for (Voice& voice : voices)
        if (voice.Source == &source) {
            voice.Source = nullptr;
            alSourcef(voice.Number, AL_GAIN, 0);
        }
}

void SoundMixer::Update() {
    if (!context)
        return;
    alcSuspendContext(context); // all changes count together
    for (Voice& voice : voices) {
        ALint state = AL_PLAYING;
        alGetSourcei(voice.Number, AL_SOURCE_STATE, &state);
        if (state != AL_PLAYING || voice.Leaving) {
            alDeleteSources(1, &voice.Number);
            voice.Number = 0;
        } else if (AudioSource* source = voice.Source.Get()) {
            alSourcef(voice.Number, AL_GAIN, GainOf(*source) * voice.Volume);
            alSourcef(voice.Number, AL_PITCH, source->Speed());
            if (voice.Alone)
                alSourcei(voice.Number, AL_LOOPING, source->Loops);
        } else {
            alSourcef(voice.Number, AL_GAIN, 0);
            voice.Leaving = true;
        }
    }
    std::erase_if(voices, [](const Voice& voice) { return voice.Number == 0; });
    alcProcessContext(context);
    if (inside)
        MixInside();
}

void SoundMixer::MixInside() {
    auto render = LPALCRENDERSAMPLESSOFT(alcGetProcAddress(device, "alcRenderSamplesSOFT"));
    double now = Clock::SinceStart();
    std::size_t count = std::size_t(std::clamp(now - mixedUntil, 0.0, 0.5) * Rate);
    mixedUntil = now;
    if (mixed.size() > std::size_t(Rate) * 2 * 10) // nobody takes it
        mixed.clear();
    mixed.resize(mixed.size() + count * 2);
    render(device, mixed.data() + mixed.size() - count * 2, ALCsizei(count));
}

}
