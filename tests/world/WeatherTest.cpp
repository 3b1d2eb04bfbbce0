#include "base/Text.h"
#include "kit/audio/AudioManager.h"
#include "platform/Drawing.h"
#include "platform/Interface.h"
#include "tests/KeptText.h"
#include "tests/seen/Ears.h"
#include "tests/seen/Look.h"
#include "tests/world/WorldTest.h"
#include "world/objects/WeatherControl.h"
#include "world/scene/Sightlines.h"

using namespace ORVO;

namespace {

class WeatherTest : public WorldTest {
protected:
    void SetUp() override {
        AudioManager::Build();
        EnterAndWait();
        Arrange();
    }
    static WeatherControl& Weather() { return *WeatherControl::Instance; }
};

}

// Lamps and lit windows fade in, the sun fades out; afterwards each is as before.
TEST_F(WeatherTest, LightsFadeAtDusk) {
    Repair("Lamp").FixStep(0, true, false);
    Frames(2);
    auto seen = [](const std::string& name) {
        const SceneObject& all = name == "sun" ? *World::Instance->WorldTransform : Look("Lamp").Object();
        const SceneObject& object = *all.FindBelow(name);
        return object.IsActiveInScene() ? object.Get<SpriteRenderer>()->Tint.A : 0;
    };
    EXPECT_EQ(seen("sun"), 1);
    for (bool night : {true, false, true, false}) {
        SCOPED_TRACE(night);
        Weather().ChangeTime(night ? EnvironmentTime::Night : EnvironmentTime::Day);
        Engine::RunFor(1.5);
        for (const char* light : {"sun", "lamplight"}) {
            EXPECT_GT(seen(light), 0.1f) << light;
            EXPECT_LT(seen(light), 0.9f) << light;
        }
        Engine::RunFor(2);
        EXPECT_EQ(seen("sun"), night ? 0 : 1);
        EXPECT_EQ(seen("lamplight"), night ? 1 : 0);
        EXPECT_EQ(Weather().NightObjectsContainer && Weather().NightObjectsContainer->IsActive(),
                  Weather().NightObjectsContainer && night);
    }
}

// A few flashes at a time, then thunder. It ends with the season.
TEST_F(WeatherTest, StormsFlashAndThunder) {
    EXPECT_FALSE(IsShown("puddle"));
    Weather().ChangeSeason(EnvironmentSeason::Stormy);
    Frames();
    EXPECT_TRUE(IsShown("puddle"));
    const SceneObject& flash = Weather().ThunderOverlayImage->Object();
    Ears ears;
    ears.Listen();
    int storms = 0, thunders = 0;
    double dark = 9, longest = 0, flashes = 0;
    for (double end = Time::Game() + 40; Time::Game() < end; Frames()) {
        for (const Ears::Sound& sound : ears.Listen())
            thunders += sound.Name == "world/thunder";
        if (flash.IsActive()) {
            if (dark > 1) {
                ++storms;
                const Box lit = OnScreen(flash);
                EXPECT_TRUE(lit.Width > 0.99f && lit.Height > 0.99f) << lit.Width << " x " << lit.Height;
            }
            flashes = dark > 1 ? 0 : flashes + Time::Frame();
            longest = std::max(longest, flashes);
            dark = 0;
        } else
            dark += Time::Frame();
    }
    EXPECT_TRUE(storms >= 4 && storms <= 14) << storms;
    EXPECT_NEAR(thunders, storms, 1);
    EXPECT_TRUE(longest > 0.1 && longest < 0.8) << longest;
    Weather().ChangeSeason(EnvironmentSeason::Summer);
    Engine::RunFor(10);
    EXPECT_FALSE(flash.IsActive() || IsShown("puddle"));
    EXPECT_EQ(AmbientColor(), Color());
}

// What goes on until something else does: the air, the music, a finger's ring.
TEST_F(WeatherTest, EachThingIsHeardAsLongAsItLasts) {
    auto expect = [](const std::string& sounds, const char* when) {
        std::string heard;
        const AudioManager& audio = *AudioManager::Instance;
        for (const AudioSource* music : {audio.MusicAudioSource1.Get(), audio.MusicAudioSource2.Get()})
            if (music->Enabled() && music->IsPlaying() && music->Volume > 0)
                heard += music->Clip == audio.MainGameMusic ? "theme " : music->Clip->Name + " ";
        for (const AudioPlayer* player : audio.Object().GetAllInChildren<AudioPlayer>())
            if (player->Playing())
                heard += player->PlayingAudioAsset()->Name + " ";
        EXPECT_EQ(heard, sounds) << when;
    };
    expect("theme ambience/day ", "by day");
    Weather().ChangeTime(EnvironmentTime::Night);
    Engine::RunFor(3);
    expect("theme ambience/night ", "at night");
    Weather().Thunder(0.5f, 5);
    EXPECT_TRUE(Weather().ThunderOverlayImage->Object().IsActive());
    Weather().ChangeSeason(EnvironmentSeason::Stormy);
    EXPECT_FALSE(Weather().ThunderOverlayImage->Object().IsActive()) << "a flash of the weather before";
    Engine::RunFor(2);
    expect("theme ambience/rain ", "in the rain");
    Weather().ChangeSeason(EnvironmentSeason::Summer);
    Weather().ChangeTime(EnvironmentTime::Day);
    Engine::RunFor(3);
    Display().ShowUpgradeArrow({640, 360});
    Engine::RunFor(0.4);
    expect("theme ambience/day world/hold ", "a finger holds something");
    Display().HideUpgradeArrow();
    Frames(2);
    expect("theme ambience/day ", "and lets it go");
    AudioManager::Instance->CrossFadeMusic(AudioAsset::Get("music/story-calm")->GetAudioClip(), 0.1f, 1);
    Engine::RunFor(1);
    Load(); // from a level, which has its own
    Engine::RunFor(3);
    expect("theme ambience/day ", "back at home");
}

// Around a well, a bush and a low bed: where somebody can't be seen (h), and hides them (b).
TEST_F(WeatherTest, PeopleKnowWhereTheyAreSeen) {
    SceneObject& things = Scenes::AddRoot("Things");
    auto put = [&](const char* name, float x, float z) {
        auto& picture = things.AddChild<SpriteRenderer>(name);
        picture.Picture = Sprites::Get(std::string("world/") + name);
        picture.Object().SetPosition({x, 0, z});
        picture.Object().SetRotation(Eye().Object().Rotation());
    };
    put("well", 2, 2);
    put("bush", 5, 2);
    put("flowers", 8, 2);
    Sightlines sight;
    sight.Add(things);
    std::string map;
    for (float z = 5; z >= 0; z -= 0.5f) {
        for (float x = 0; x <= 10; x += 0.25f)
            map += !sight.IsSeen({x, 0, z}) ? "h" : !sight.HidesNothing({x, 0, z}) ? "b" : ".";
        map += "\n";
    }
    CompareWithKept("played", map);
}
