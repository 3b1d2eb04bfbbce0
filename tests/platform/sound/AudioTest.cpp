#include "platform/Audio.h"

#include "base/Clock.h"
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
