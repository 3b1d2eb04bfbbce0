#include "kit/Effects.h"

#include "base/Text.h"
#include "platform/Drawing.h"
#include "platform/EngineRandom.h"
#include "platform/Files.h"
#include "tests/Content.h"
#include "tests/KeptPicture.h"
#include "tests/platform/EngineTest.h"

using namespace ORVO;

using EffectsTest = EngineTest;

TEST_F(EffectsTest, TheShippedEffectsAreSound) {
    ExpectSound("", Effects::Problems(Assets::Read("effects/particles.txt")));
}

TEST_F(EffectsTest, PlayTheirPartsTogether) {
    ParticleSystem& pop = Effects::Add(Scenes::AddRoot("Board"), "pop");
    EXPECT_EQ(pop.Object().GetAllInChildren<ParticleSystem>().size(), 3u);
    pop.Play();
    EXPECT_TRUE(pop.Alive());
    Frames(90);
    EXPECT_FALSE(pop.Alive());
}

TEST_F(EffectsTest, WhoAsksForAnUnknownOneIsTold) {
    ExpectedErrors = 1;
    Effects::Add(Scenes::AddRoot("Board"), "doves").Play();
    EXPECT_FALSE(Effects::Has("doves"));
}

TEST_F(EffectsTest, MistakesAreNamedByLine) {
    struct Case {
        const char *Text, *Problem;
    };
    for (const Case& c : {
             Case{"pictures particle/dust\n burst 3\neffect b like a\n speed 2", ""},
             Case{"pictures particle/dust\n burst many", "3: \"many\" is not a whole number"},
             Case{"pictures particle/dust\n speed 1 2 3", "3: needs 1 to 2 numbers here"},
             Case{"pictures particle/dust\n colours red", "3: \"red\" is no colour"},
             Case{"pictures particle/dust\n fades 0 1, 0 0",
                  "3: \"0 0\" comes before the point in front of it"},
             Case{"pictures particle/dust\n wobbles 3", "3: \"wobbles\" means nothing for an effect"},
             Case{"pictures particle/doves", "2: there is no picture \"particle/doves\""},
             Case{"burst 3", "1: has no pictures"},
             Case{"pictures particle/dust\n with doves", "3: there is no effect \"doves\" above"},
             Case{"pictures particle/dust\neffect b like c", "3: there is no effect \"c\" above"},
             Case{"pictures particle/dust\neffect a like a", "3: there are two effects \"a\""},
             Case{"pictures particle/dust\neffect b from a",
                  "3: an effect begins with \"effect NAME\" or \"effect NAME like OTHER\""},
         })
        EXPECT_EQ(Join(Effects::Problems(std::string("effect a\n ") + c.Text), "\n"),
                  *c.Problem ? std::string("effects/particles.txt:") + c.Problem : "");
}

// Each of them, a moment after it has begun.
struct EffectPictures : EngineTest {
    EffectPictures() : EngineTest({.Width = 480, .Height = 360}) {}
};

TEST_F(EffectPictures, Sheet) {
    Camera& camera = Scenes::AddRoot<Camera>("Camera");
    camera.Object().SetLocalPosition({0, 0, -10});
    camera.HalfHeight = 9;
    camera.Background = Color::Hex(0x6a8caf);
    int count = 0;
    for (const std::string& line : Split(Assets::Read("effects/particles.txt"), '\n'))
        if (line.starts_with("effect ")) {
            const std::string name = Split(line, ' ')[1];
            SceneObject& place = Scenes::AddRoot("Place");
            place.SetLocalPosition({-10.2f + 3.4f * float(count % 7), 7.5f - 3 * float(count / 7)});
            ++count;
            EngineRandom::Seed(count); // so that a change of one leaves the others alone
            Effects::Add(place, name).Play();
        }
    Engine::RunFor(0.25);
    ComparePicture("painted", Capture(camera, {0, 0, 1, 1}));
}
