/*
 * Mixes the game's sound inside the process and judges the samples that come out. A typical test
 * plays something on source, lets frames pass and asks Level() how loud the mix was, in decibels;
 * silence comes out near -120, so less than -100 counts as silent. TakeMixed() hands over what has
 * gathered, so older samples have to be dropped before measuring. The last test closes the mixer
 * and asks only the source.
 */
#include "platform/Audio.h"

#include "base/Clock.h"
#include "base/Text.h"
#include "platform/Files.h"
#include "platform/Stages.h"
#include "platform/sound/SoundFile.h"
#include "platform/sound/SoundMixer.h"
#include "tests/platform/EngineTest.h"

#include <cmath>

using namespace ORVO;

namespace {

// The game mixes inside here, so that a test can measure what players would hear.
class AudioTest : public EngineTest {
protected:
    void SetUp() override {
        SoundMixer::Get().Open(SoundMixer::Output::Inside);
        ASSERT_TRUE(SoundMixer::Get().IsOpen());
        ASSERT_TRUE(clip = AudioClips::Find("music/theme"));
        source = &Scenes::AddRoot<AudioSource>("source");
        source->Clip = clip;
    }
    void TearDown() override {
        for (const char* name : {"masterVol", "musicVol", "musicHush", "effectsVol"})
            Mixer::Set(name, 0);
    }

    // Decibels below the loudest that can be, over the next half second.
    static double Level() {
        Frames(3); // what has changed settles
        SoundMixer::Get().TakeMixed();
        Frames(30);
        // Not 0, as the logarithm of that would be minus infinity: silence, or no samples at all,
        // gives 10 * log10(1e-12) = -120.
        double power = 1e-12;
        std::vector<float> mixed = SoundMixer::Get().TakeMixed();
        for (float sample : mixed)
            power += sample * sample / double(mixed.size());
        return 10 * std::log10(power);
    }

    const AudioClip* clip = nullptr;
    AudioSource* source = nullptr;
};

}

TEST_F(AudioTest, VolumesOfSourceGroupAndMaster) {
    EXPECT_LT(Mixer::Get("musicVol"), Mixer::Get("effectsVol")) << "until the player has set it";
    EXPECT_LT(Level(), -100);
    source->Play();
    double full = Level();
    EXPECT_GT(full, -50);
    source->PlaysIn = AudioSource::Group::Music;
    // The source is in the music group by now, so hushing the effects must not touch it. Only its
    // Volume of 0.1 counts, which is 20 * log10(0.1) = -20 dB.
    Mixer::Set("effectsVol", -80);
    source->Volume = 0.1f;
    EXPECT_NEAR(Level(), full - 20, 6);
    Mixer::Set("musicVol", -80);
    EXPECT_LT(Level(), -100);
    Mixer::Set("musicVol", 0);
    Mixer::Set("musicHush", -80);
    EXPECT_LT(Level(), -100) << "while something else shall be heard";
    Mixer::Set("musicHush", 0);
    EXPECT_GT(Level(), -80);
    Mixer::Set("masterVol", -80);
    EXPECT_LT(Level(), -100);
    Mixer::Set("masterVol", 0);
    source->Stop();
    EXPECT_FALSE(source->IsPlaying());
    EXPECT_LT(Level(), -100);
    source->PlayOnce(clip);
    const double once = Level();
    EXPECT_GT(once, -80);
    // Stop() must end what PlayOnce() began as well, or the full sound would go on under the
    // quieter one and hide the 20 dB.
    source->Stop();
    source->PlayOnce(clip, 0.1f);
    EXPECT_NEAR(Level(), once - 20, 6);
    source->Object().SetActive(false);
    source->PlayOnce(clip);
    EXPECT_LT(Level(), -100);
    source->Object().SetActive(true);
    source->SetEnabled(false);
    source->PlayOnce(clip);
    source->Play();
    EXPECT_FALSE(source->IsPlaying());
    EXPECT_LT(Level(), -100);
}

// Whether it is read at once or bit by bit, and was written for one side or both.
TEST_F(AudioTest, ASoundIsHeardAsLongAndAsLoudAsItsFile) {
    for (auto [name, pitch] : {std::pair{"board/swap", 1.0f},
                               {"board/swap", 0.5f},
                               {"level/goals", 1.0f},
                               {"ambience/rain", 1.0f}}) {
        // Read here directly, to have something to hold the mix against. Length() counts moments,
        // 44100 a second, while the samples come in pairs for left and right.
        SoundFile file(Assets::Read(Format("sounds/{0}.ogg", name)));
        std::vector<std::int16_t> written;
        file.Read(written, file.Length());
        source->Clip = AudioClips::Find(name);
        EXPECT_NEAR(source->Clip->Length, double(file.Length()) / 44100, 0.01) << name;

        Frames(3);
        SoundMixer::Get().TakeMixed();
        source->Play();
        source->Pitch = pitch; // it may change on the way
        std::vector<float> heard;
        // One second more than the clip needs at this pitch, so that a sound that goes on too long
        // is noticed: 2 seconds at 0.5 get 2 / 0.5 + 1 = 5.
        for (double end = Clock::SinceStart() + source->Clip->Length / pitch + 1;
             Clock::SinceStart() < end;) {
            Frames(1);
            for (float sample : SoundMixer::Get().TakeMixed())
                heard.push_back(sample);
        }
        auto seconds = [](const auto& samples, double silence) { // until the last that can be heard
            // Searched from behind, so rend() - last counts the samples up to the last loud one,
            // and is 0 when none is loud.
            auto last = std::find_if(samples.rbegin(), samples.rend(),
                                     [&](double sample) { return std::abs(sample) > silence; });
            return double(samples.rend() - last) / 2 / 44100;
        };
        // The root of the sum, not of the mean, so silence at the end adds nothing and the two may
        // differ in length.
        auto strength = [](const auto& samples, double full) {
            double sum = 0;
            for (double sample : samples)
                sum += sample * sample / full / full;
            return std::sqrt(sum);
        };
        EXPECT_NEAR(seconds(heard, 0.001) * pitch, seconds(written, 33), 0.05) << name << " at " << pitch;
        // At pitch 0.5 there are twice as many samples of the same height, so the strength grows
        // by 1.41; sqrt(0.5) takes that back.
        EXPECT_NEAR(strength(heard, 1) / strength(written, 32768) * std::sqrt(pitch), 1, 0.05)
            << name << " at " << pitch;
    }
}

// Only what is played by itself is repeated. A long evening brings thousands of these.
TEST_F(AudioTest, ShortSoundsEndAndMakeRoomForOthers) {
    const AudioClip* swap = AudioClips::Find("board/swap");
    source->Loops = true;
    for (int round = 0; round < 8; ++round) {
        for (int i = 0; i < 40; ++i)
            source->PlayOnce(swap, 0.01f);
        Engine::RunFor(swap->Length + 0.1);
    }
    EXPECT_LT(Level(), -100);
    source->PlayOnce(swap);
    EXPECT_GT(Level(), -80);
    source->Clip = swap;
    source->Play();
    Engine::RunFor(3 * swap->Length);
    EXPECT_GT(Level(), -80) << "again and again";
    // Clearing Loops lets the pass under way run out, so one length of the clip is enough to wait.
    source->Loops = false;
    Engine::RunFor(swap->Length + 0.1);
    EXPECT_LT(Level(), -100) << "until it shall end";
    source->Loops = true;
    for (int round = 0; round < 300; ++round) { // each ends the one before
        source->Play();
        Frames(2);
    }
    EXPECT_GT(Level(), -80);
    source->Stop();
    const AudioClip* rain = AudioClips::Find("ambience/rain"); // long enough to be read bit by bit
    source->PlayOnce(rain);
    Engine::RunFor(rain->Length + 0.5);
    EXPECT_LT(Level(), -100);
}

TEST_F(AudioTest, APieceCanGoOnWhereItWasLeft) {
    source->From = 30;
    source->Play();
    EXPECT_GT(Level(), -50);
    EXPECT_NEAR(source->At(), 30.5, 0.2);
    source->From = clip->Length - 0.1f;
    source->Play();
    Engine::RunFor(1);
    EXPECT_LT(Level(), -100) << "there was no more of it";
    source->PlayOnce(clip);
    Engine::RunFor(1);
    EXPECT_GT(Level(), -50) << "what is played besides is whole";
    source->Loops = true;
    source->Play();
    Engine::RunFor(1);
    // The tail takes 0.1 seconds, then the loop goes on from 0 and not from From, which leaves 1 -
    // 0.1 = 0.9.
    EXPECT_NEAR(source->At(), 0.9, 0.1);
    EXPECT_GT(Level(), -50);
    source->Stop();
    EXPECT_LT(Level(), -100);
    source->Loops = false;
    for (const char* name : {"ambience/rain", "board/swap"}) { // read bit by bit, and at once
        source->Clip = AudioClips::Find(name);
        source->From = source->Clip->Length - 0.1f;
        // Level() would throw away its first 3 frames, about half of this tail, so the samples are
        // taken directly.
        SoundMixer::Get().TakeMixed();
        source->Play();
        Engine::RunFor(0.05);
        const std::vector<float> end = SoundMixer::Get().TakeMixed();
        EXPECT_GT(*std::max_element(end.begin(), end.end()), 0.00001f) << name << ", as short as it is";
        Engine::RunFor(0.1);
        EXPECT_LT(Level(), -100) << name;
    }
}

TEST_F(AudioTest, APieceStandsStillWhileTheWindowIsMinimised) {
    source->Play();
    Engine::RunFor(1);
    for (int time = 0; time < 2; ++time) {
        Stages::PauseSound(true);
        // Time passes without a frame. Were it counted, At() would be over 40 instead of 1 + 1 +
        // 1.
        Clock::Advance(20);
        Stages::PauseSound(false);
        Engine::RunFor(1);
    }
    EXPECT_NEAR(source->At(), 3, 0.2);
}

// While the pictures of a scene are loaded, a frame may take longer than what is ready to be played.
TEST_F(AudioTest, MusicGoesOnAfterSlowFrames) {
    source->Loops = true;
    source->Play();
    for (int frame = 0; frame < 5; ++frame) {
        Clock::Advance(1);
        Engine::Frame();
    }
    EXPECT_GT(Level(), -50);
}

TEST_F(AudioTest, WhatWasHeardBeforeTheDeviceChangedIsHeardAfterIt) {
    source->Clip = AudioClips::Find("world/thunder");
    source->Loops = true;
    for (int device = 0; device < 2; ++device) {
        source->Play();
        EXPECT_GT(Level(), -60) << device;
        SoundMixer::Get().Open(SoundMixer::Output::Inside); // while it sounds
        Frames(3);
    }
}

TEST_F(AudioTest, TheNextGameHasVolumesOfItsOwn) {
    Mixer::Set("masterVol", -80);
    const EngineOptions options = Engine::Options();
    Engine::Close();
    Engine::Open(options);
    EXPECT_EQ(Mixer::Get("masterVol"), 0);
}

TEST_F(AudioTest, SoundsOfTheWorldFadeWithTheirDistance) {
    AudioListener& listener = Scenes::AddRoot<AudioListener>("listener");
    source->Object().SetParent(&Scenes::AddRoot("garden"));
    source->Object().Parent()->SetPosition({50, 0, 0});
    // This is a place in the world: the source stands at the origin although its parent is at 50,
    // far beyond the 10 it is heard within.
    source->Object().SetPosition({});
    source->HeardWithin = 10;
    source->Play();
    double near = Level();
    listener.Object().SetPosition({8, 0, 0});
    EXPECT_NEAR(Level(), near - 21, 4);
    listener.Object().SetPosition({11, 0, 0});
    EXPECT_LT(Level(), -100);
    AudioListener& visitor = Scenes::AddRoot<AudioListener>("visitor");
    EXPECT_NEAR(Level(), near, 6) << "the latest listens";
    visitor.Object().SetPosition({11, 0, 0});
    // The first listener is still enabled and stands at 11, out of reach. Full loudness shows that
    // it does not take over again.
    visitor.SetEnabled(false);
    EXPECT_NEAR(Level(), near, 6) << "without anybody's ears it is as loud as it is";
    source->HeardWithin = 0;
    EXPECT_NEAR(Level(), near, 6) << "the interface sounds the same everywhere";
}

// Also without a device, or pooled players would never come free.
TEST_F(AudioTest, ASoundLastsAsLongAsItsClipAtItsPitch) {
    SoundMixer::Get().Close();
    // The clip lives in this test and source->Clip only points at it, so it has to outlast the
    // playing.
    AudioClip second{"none", 1};
    source->Clip = &second;
    source->Play();
    Engine::RunFor(0.9);
    EXPECT_TRUE(source->IsPlaying());
    Engine::RunFor(0.2);
    EXPECT_FALSE(source->IsPlaying());

    // A new pitch counts from where the sound is: 0.25 seconds at 2 play half the clip, and the
    // other half at 0.5 takes 0.5 / 0.5 = 1 second.
    source->Pitch = 2;
    source->Play();
    Engine::RunFor(0.25); // half of it
    source->Pitch = 0.5f;
    Engine::RunFor(0.9);
    EXPECT_TRUE(source->IsPlaying());
    Engine::RunFor(0.2);
    EXPECT_FALSE(source->IsPlaying());

    source->Loops = true;
    source->PlayOnEnable = true;
    source->SetEnabled(false);
    source->SetEnabled(true);
    Engine::RunFor(10);
    EXPECT_TRUE(source->IsPlaying());
    source->SetEnabled(false);
    EXPECT_FALSE(source->IsPlaying());
}
