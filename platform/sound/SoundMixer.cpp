/*
 * Plays the game's sounds through OpenAL, on a device or into memory. `Play` gives each sound a
 * voice: short clips share a buffer for each clip, long ones are decoded through a queue of
 * pieces. `Update` refills these queues, carries gain and pitch over from the sources and removes
 * voices that have ended. Without a context from `Open`, `Play` only announces the sound and
 * `Update` does nothing.
 */
#include "platform/sound/SoundMixer.h"

#include "base/Clock.h"
#include "platform/Engine.h"
#include "platform/Files.h"
#include "platform/sound/SoundFile.h"

#include <AL/al.h>
#include <AL/alext.h>
#include <algorithm>
#include <cmath>

namespace ORVO {

static constexpr int Rate = 44100;

// Plays from a row of short pieces. Those that have been heard are filled anew.
struct SoundMixer::Stream {
    static constexpr std::size_t Most = 16; // two seconds: so long may a frame take
    // 44100 / 8 gives 5512 samples for each side, so 16 pieces hold 88192, just under two seconds.
    static constexpr int Piece = Rate / 8;

    SoundFile File;
    // `Buffers` has all that were made, for deleting them; `Heard` has those of them that are free
    // to be filled again.
    std::vector<unsigned> Buffers, Heard;
    bool AtEnd = false;

    explicit Stream(SoundFile file) : File(std::move(file)) {}
    ~Stream() { alDeleteBuffers(ALsizei(Buffers.size()), Buffers.data()); }
};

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
    // A device that can't be opened leads here too: the sound is then mixed inside instead.
    inside = !device;
    if (inside) {
        auto open = LPALCLOOPBACKOPENDEVICESOFT(alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
        device = open ? open(nullptr) : nullptr;
    }
    if (!device)
        return Log::Write("There is no sound: OpenAL can't be opened");
    // Mixing inside has no device to take a format from. `MixInside` counts on this one: two
    // floats for each sample.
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
    // Otherwise the first mixing would also count the time before the opening.
    mixedUntil = Clock::SinceStart();
}

void SoundMixer::Close() {
    if (context) {
        // Sources go before buffers, because OpenAL doesn't delete a buffer that a source still
        // uses. Both need the context, which goes after them, and the device comes last.
        for (Voice& voice : voices)
            Delete(voice);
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

unsigned SoundMixer::BufferOf(const AudioClip& clip) {
    auto known = buffers.find(&clip);
    if (known != buffers.end())
        return known->second;
    unsigned buffer = 0;
    Guarded(clip.Name.c_str(), [&] {
        SoundFile file(Assets::Read("sounds/" + clip.Name + ".ogg"));
        std::vector<std::int16_t> samples;
        file.Read(samples, file.Length());
        alGenBuffers(1, &buffer);
        alBufferData(buffer, AL_FORMAT_STEREO16, samples.data(), ALsizei(samples.size() * 2), Rate);
    });
    // If loading failed, the 0 is kept as well, so the file isn't tried again at each play.
    return buffers[&clip] = buffer;
}

// Takes back the pieces that were heard, fills up to two and starts the source if it isn't
// playing. Two pieces are a quarter of a second, more than a usual frame uses up, so the queue
// grows ahead while the decoding for each frame stays small.
bool SoundMixer::Feed(Voice& voice) {
    Stream& music = *voice.Music;
    // Asked anew each time, so a stream that has reached its end goes on if its source loops by
    // now.
    bool loops = voice.Alone && voice.Source && voice.Source->Loops;
    ALint heard = 0, queued = 0, state = 0;
    alGetSourcei(voice.Number, AL_BUFFERS_PROCESSED, &heard);
    for (; heard > 0; --heard)
        alSourceUnqueueBuffers(voice.Number, 1, &music.Heard.emplace_back());
    for (int piece = 0; piece < 2 && (!music.AtEnd || loops); ++piece) {
        unsigned buffer = 0;
        if (!music.Heard.empty()) {
            buffer = music.Heard.back();
            music.Heard.pop_back();
        } else if (music.Buffers.size() < Stream::Most) {
            alGenBuffers(1, &buffer);
            music.Buffers.push_back(buffer);
        } else
            break;
        std::vector<std::int16_t> samples;
        std::size_t whole = std::size_t(Stream::Piece) * 2;
        music.File.Read(samples, Stream::Piece);
        music.AtEnd = samples.size() < whole;
        if (music.AtEnd && loops) { // on from the beginning without a gap
            music.File.Seek(0);
            // Fills the rest of the same piece: if 3000 of the 11024 values came, 8024 are
            // missing, which is 4012 for each side.
            music.File.Read(samples, std::int64_t(whole - samples.size()) / 2);
            music.AtEnd = samples.empty();
        }
        alBufferData(buffer, AL_FORMAT_STEREO16, samples.data(), ALsizei(samples.size() * 2), Rate);
        alSourceQueueBuffers(voice.Number, 1, &buffer);
    }
    alGetSourcei(voice.Number, AL_SOURCE_STATE, &state);
    // Counted after the filling, so 0 means that all was heard and nothing more came from the
    // file.
    alGetSourcei(voice.Number, AL_BUFFERS_QUEUED, &queued);
    if (state == AL_PLAYING)
        return true;
    if (queued == 0)
        return false;
    alSourcePlay(voice.Number); // for the first time, or after a frame that took too long
    return true;
}

// The source goes first, since its queue still holds the buffers that the stream deletes. The
// number 0 tells `Update` to drop the voice.
void SoundMixer::Delete(Voice& voice) {
    alDeleteSources(1, &voice.Number);
    voice.Number = 0;
    voice.Music = nullptr;
}

float SoundMixer::GainOf(const AudioSource& source) const {
    float decibels = Mixer::Get("masterVol") + (source.PlaysIn == AudioSource::Group::Music
                                                    ? Mixer::Get("musicVol") + Mixer::Get("musicHush")
                                                    : Mixer::Get("effectsVol"));
    // Decibels add up and become a factor: -20 gives 0.1, and from -80 down it is silent.
    float gain = decibels <= -80 ? 0 : std::pow(10.0f, decibels / 20) * std::max(source.Volume, 0.0f);
    if (source.HeardWithin > 0 && gain > 0)
        if (AudioListener* listener = AudioListener::Current()) {
            float distance = Distance(source.Object().Position(), listener->Object().Position());
            // Halfway to `HeardWithin` about 0.35 is left, and nothing from there on. Without a
            // listener the distance doesn't count.
            gain *= std::pow(Clamp01(1 - distance / source.HeardWithin), 1.5f);
        }
    return gain;
}

void SoundMixer::Play(AudioSource& source, const AudioClip& clip, float volume, bool alone) {
    if (GainOf(source) * volume > 0)
        Heard(source, clip);
    if (!context)
        return;
    Voice voice{source, volume, alone};
    alGenSources(1, &voice.Number);
    if (alGetError() != AL_NO_ERROR)
        return; // hundreds sound already
    alSourcef(voice.Number, AL_GAIN, GainOf(source) * volume);
    alSourcef(voice.Number, AL_PITCH, source.Speed());
    const float from = alone ? source.From : 0;
    // Long clips are decoded while they play; the others are decoded whole, once, and later plays
    // share the buffer.
    if (clip.Length > 10) {
        if (!Guarded(clip.Name.c_str(), [&] {
                voice.Music =
                    std::make_unique<Stream>(SoundFile(Assets::Read("sounds/" + clip.Name + ".ogg")));
                // Has to come before `Feed`, which decodes the first pieces at once. A start at
                // 1.5 seconds is sample 66150.
                voice.Music->File.Seek(std::int64_t(from * Rate));
            }))
            return Delete(voice);
        Feed(voice);
    } else {
        alSourcei(voice.Number, AL_BUFFER, ALint(BufferOf(clip)));
        alSourcei(voice.Number, AL_LOOPING, alone && source.Loops);
        alSourcef(voice.Number, AL_SEC_OFFSET, from);
        alSourcePlay(voice.Number);
    }
    voices.push_back(std::move(voice));
}

// Silences all voices of the source, also those played over its own clip, and lets go of it. The
// next `Update` marks them as leaving and the one after that deletes them, unless they end sooner.
void SoundMixer::Stop(const AudioSource& source) {
    for (Voice& voice : voices)
        if (voice.Source == &source) {
            voice.Source = nullptr;
            alSourcef(voice.Number, AL_GAIN, 0);
        }
}

void SoundMixer::Pause(bool paused) {
    const char* name = paused ? "alcDevicePauseSOFT" : "alcDeviceResumeSOFT";
    // Mixing inside has no device that could be paused.
    if (!device || inside)
        return;
    if (auto call = LPALCDEVICEPAUSESOFT(alcGetProcAddress(device, name)))
        call(device);
}

void SoundMixer::Update() {
    if (!context)
        return;
    alcSuspendContext(context); // all changes count together
    for (Voice& voice : voices) {
        ALint state = AL_PLAYING;
        alGetSourcei(voice.Number, AL_SOURCE_STATE, &state);
        // A stream whose source has stopped may only have run dry, so `Feed` decides whether it is
        // over.
        bool sounds = voice.Music ? Feed(voice) : state == AL_PLAYING;
        if (!sounds || voice.Leaving) {
            Delete(voice);
        } else if (AudioSource* source = voice.Source.Get()) {
            alSourcef(voice.Number, AL_GAIN, GainOf(*source) * voice.Volume);
            alSourcef(voice.Number, AL_PITCH, source->Speed());
            // A stream must not loop in OpenAL: its pieces would never count as heard. `Feed`
            // loops the file instead.
            if (voice.Alone && !voice.Music)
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
    // A quarter of a second gives 11025 samples, or 22050 floats. After a longer break at most
    // half a second is mixed, and the rest is left out.
    std::size_t count = std::size_t(std::clamp(now - mixedUntil, 0.0, 0.5) * Rate);
    mixedUntil = now;
    // More than 176400 floats, two seconds of both sides, have piled up.
    if (mixed.size() > std::size_t(Rate) * 2 * 2) // nobody takes it
        mixed.clear();
    mixed.resize(mixed.size() + count * 2);
    render(device, mixed.data() + mixed.size() - count * 2, ALCsizei(count));
}

}
