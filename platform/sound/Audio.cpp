/*
 * Keeps the books for sound while SoundMixer does the playing: clip lengths, volumes by name, and
 * how far each source has got. A source's position is worked out from the clock, not asked of the
 * mixer, so it is also known when no device is open. Play, OnUpdate and Heard share `heard` and
 * `since`, which only make sense together.
 */
#include "platform/Audio.h"

#include "base/Clock.h"
#include "base/Text.h"
#include "platform/Files.h"
#include "platform/Stages.h"
#include "platform/sound/SoundMixer.h"

#include <cmath>
#include <map>

namespace ORVO {

const AudioClip* AudioClips::Find(std::string_view name) {
    // Read once, at the first call. A line such as "door 1.25" gives a name and a length; lines
    // with fewer than two words are skipped, and a name that comes twice keeps its last length.
    static const std::map<std::string, AudioClip, std::less<>> clips = [] {
        std::map<std::string, AudioClip, std::less<>> found;
        for (const std::string& file : Assets::List("sounds"))
            if (file.ends_with(".list"))
                for (const std::string& line : Split(Assets::Read("sounds/" + file), '\n'))
                    if (std::vector<std::string> words = Split(line, ' '); words.size() > 1)
                        found[words[0]] = {words[0], float(ParseReal(words[1]))};
        return found;
    }();
    auto clip = clips.find(name);
    return clip == clips.end() ? nullptr : &clip->second;
}

// --- Mixer ---

static std::map<std::string, float, std::less<>> volumes;

void Mixer::Set(std::string_view name, float decibels) { volumes[std::string(name)] = decibels; }

float Mixer::Get(std::string_view name) {
    auto volume = volumes.find(name);
    return volume != volumes.end() ? volume->second : name == "musicVol" ? -5.0f : 0.0f;
}

// --- Sources ---

// Stands still while the window is minimised, as everything that sounds does.
static double silentSince = 0, silent = 0;
static double Now() { return Clock::SinceStart() - silent; }

// Kept above 0, so that even with a Pitch of 0 or less the position moves on and a clip ends.
float AudioSource::Speed() const { return Clamp(Pitch, 0.05f, 3); }
// With 2 seconds heard and a Pitch of 1.5, one second later it is 3.5.
double AudioSource::Heard() const { return heard + (Now() - since) * Speed(); }

void AudioSource::Play() {
    Stop();
    if (!Clip || !Enabled() || !Object().IsActiveInScene())
        return;
    playing = Clip;
    heard = From;
    since = Now();
    SoundMixer::Get().Play(*this, *Clip, 1, true);
}

void AudioSource::PlayOnce(const AudioClip* clip, float volume) {
    // Leaves `playing` alone, so IsPlaying and At know nothing of these sounds.
    if (clip && Enabled() && Object().IsActiveInScene())
        SoundMixer::Get().Play(*this, *clip, volume, false);
}

void AudioSource::Stop() {
    playing = nullptr;
    SoundMixer::Get().Stop(*this);
}

float AudioSource::At() const { return playing ? float(std::fmod(Heard(), playing->Length)) : 0; }

bool AudioSource::IsPlaying() const { return playing && (Loops || Heard() < playing->Length); }

AudioSource::~AudioSource() { SoundMixer::Get().Stop(*this); }

void AudioSource::OnEnable() {
    if (PlayOnEnable)
        Play();
}

void AudioSource::OnDisable() { Stop(); }

void AudioSource::OnUpdate() {
    if (!IsPlaying())
        playing = nullptr;
    // Settled in each frame, so a new Pitch counts only from here on. It has to come before
    // `since` is set, which Heard reads.
    heard = Heard();
    since = Now();
}

static Ref<AudioListener> listener;
// The listener enabled last counts; when it is disabled there is none, not the one before.
AudioListener* AudioListener::Current() { return listener && listener->Enabled() ? listener.Get() : nullptr; }
void AudioListener::OnEnable() { listener = this; }

// --- The engine's turn ---

void Stages::OpenSound(bool device) {
    SoundMixer::Get().Open(device ? SoundMixer::Output::Device : SoundMixer::Output::None);
}
void Stages::CloseSound() {
    SoundMixer::Get().Close();
    volumes.clear(); // the next game has its own settings
}
// Paused at 10 and resumed at 25, `silent` grows by 15 and Now goes on from where it was. A resume
// needs its pause first, or time is taken off that was never silent.
void Stages::PauseSound(bool paused) {
    if (paused)
        silentSince = Clock::SinceStart();
    else
        silent += Clock::SinceStart() - silentSince;
    SoundMixer::Get().Pause(paused);
}
void Stages::Sound() { SoundMixer::Get().Update(); }

}
