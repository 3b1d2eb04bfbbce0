#include "kit/Effects.h"

#include "base/Text.h"
#include "platform/Drawing.h"
#include "platform/Files.h"
#include "tests/Content.h"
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
             Case{"pictures particle/dust\n wobbles 3", "3: \"wobbles\" means nothing for an effect"},
             Case{"pictures particle/doves", "2: there is no picture \"particle/doves\""},
             Case{"burst 3", "1: has no pictures"},
             Case{"pictures particle/dust\n with doves", "3: there is no effect \"doves\" above"},
             Case{"pictures particle/dust\neffect b like c", "3: there is no effect \"c\" above"},
         })
        EXPECT_EQ(Join(Effects::Problems(std::string("effect a\n ") + c.Text), "\n"),
                  *c.Problem ? std::string("effects/particles.txt:") + c.Problem : "");
}
