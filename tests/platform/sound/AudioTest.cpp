#include "platform/Audio.h"

#include "base/Clock.h"
#include "platform/Files.h"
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
        for (const char* name : {"masterVol", "musicVol", "effectsVol"})
            Mixer::Set(name, 0);
    }

    // Decibels below the loudest that can be, over the next half second.
    static double Level() {
        Frames(3); // what has changed settles
        SoundMixer::Get().TakeMixed();
        Frames(30);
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
    EXPECT_LT(Level(), -100);
    source->Play();
    double full = Level();
    EXPECT_GT(full, -50);
    source->PlaysIn = AudioSource::Group::Music;
    Mixer::Set("effectsVol", -80);
    source->Volume = 0.1f;
    EXPECT_NEAR(Level(), full - 20, 6);
    Mixer::Set("musicVol", -80);
    EXPECT_LT(Level(), -100);
    Mixer::Set("musicVol", 0);
    EXPECT_GT(Level(), -80);
    Mixer::Set("masterVol", -80);
    EXPECT_LT(Level(), -100);
    Mixer::Set("masterVol", 0);
    source->Stop();
    EXPECT_LT(Level(), -100);
    source->PlayOnce(clip);
    EXPECT_GT(Level(), -80);
    source->Object().SetActive(false);
    EXPECT_LT(Level(), -100);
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
        source->Stop();
        SoundMixer::Get().Open(SoundMixer::Output::Inside);
    }
}

TEST_F(AudioTest, SoundsOfTheWorldFadeWithTheirDistance) {
    AudioListener& listener = Scenes::AddRoot<AudioListener>("listener");
    source->HeardWithin = 10;
    source->Play();
    double near = Level();
    listener.Object().SetPosition({5, 0, 0});
    double farther = Level();
    EXPECT_LT(farther, near - 3);
    EXPECT_GT(farther, -80);
    listener.Object().SetPosition({11, 0, 0});
    EXPECT_LT(Level(), -100);
}

// As fast, and as high, as it was written: when most of it is heard tells that.
TEST_F(AudioTest, AFileIsHeardAsItIs) {
    auto middle = [](const auto& samples, std::size_t channels) {
        double all = 0, later = 0;
        for (std::size_t i = 0; i < samples.size(); ++i) {
            const double power = double(samples[i]) * samples[i];
            all += power;
            later += power * double(i / channels) / 44100;
        }
        return later / all;
    };
    for (const char* name : {"music/theme", "level/win", "world/thunder", "currency/coin-land"}) {
        source->Clip = AudioClips::Find(name);
        ASSERT_TRUE(source->Clip) << name;
        SoundFile file(Assets::Read(std::string("sounds/") + name + ".ogg"));
        std::vector<std::int16_t> written;
        file.Read(written, std::min<std::int64_t>(file.Length(), 3 * 44100));
        SoundMixer::Get().TakeMixed();
        source->Play();
        std::vector<float> heard;
        while (heard.size() < written.size() / std::size_t(file.Channels()) * 2) {
            Engine::Frame();
            for (float sample : SoundMixer::Get().TakeMixed())
                heard.push_back(sample);
        }
        source->Stop();
        Frames(5);
        EXPECT_NEAR(middle(heard, 2), middle(written, std::size_t(file.Channels())), 0.05) << name;
    }
}

// Also without a device, or pooled players would never come free.
TEST_F(AudioTest, ASoundLastsAsLongAsItsClipAtItsPitch) {
    SoundMixer::Get().Close();
    AudioClip second{"none", 1};
    source->Clip = &second;
    source->Play();
    Engine::RunFor(0.9);
    EXPECT_TRUE(source->IsPlaying());
    Engine::RunFor(0.2);
    EXPECT_FALSE(source->IsPlaying());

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
