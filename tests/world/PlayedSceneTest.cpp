#include "base/Clock.h"
#include "base/Text.h"
#include "kit/audio/AudioManager.h"
#include "platform/Input.h"
#include "platform/Interface.h"
#include "story/people/Figures.h"
#include "story/people/Gestures.h"
#include "story/popup/StoryPopup.h"
#include "tests/world/Witness.h"
#include "tests/world/WorldTest.h"
#include "world/people/MessageBalloon.h"
#include "world/people/WorldAnimationSocket.h"

using namespace ORVO;

namespace {

class PlayedSceneTest : public WorldTest {
protected:
    void SetUp() override {
        AudioManager::Build();
        EnterAndWait();
        Arrange();
    }

    // Scenes are written as in assets/story. Somebody watches who reads each line.
    void Watch(const std::string& name, const char* lines) {
        SceneText scene = {"test", "STORY/C1/SIGN/", "test", Outline::Read(lines).Below};
        std::vector<std::string> problems;
        auto animation = StoryBook::Instance().MakeScene(scene, &problems);
        EXPECT_EQ(Join(problems, "\n"), "");
        witness.Begin(name);
        Director().StartAnimation(animation, nullptr);
        double reads = 0;
        for (double end = Time::Game() + 90, rests = 0; Time::Game() < end && rests < 3.5; Frames()) {
            witness.Look();
            if (skipAfter > 0 && (skipAfter -= Time::Frame()) <= 0)
                Director().Skip();
            rests += Director().IsPlaying() ? 0 : Time::Frame();
            reads = IsReading() ? reads + Time::Frame() : 0;
            if (reads > 0.5)
                Input::Tap(Vec2{640, 60});
        }
    }
    void Watch(const std::string& name, double seconds) {
        witness.Begin(name);
        for (double end = Time::Game() + seconds; Time::Game() < end; Frames())
            witness.Look();
    }
    static bool IsReading() {
        auto balloons = Scenes::All<MessageBalloon>(true);
        return StoryPopup::Instance->HasSpoken() ||
               (!balloons.empty() && balloons[0]->ContinueArrow->Object().IsActive());
    }
    Witness witness;
    double skipAfter = 0; // seconds; 0: everything is watched
};

}

TEST_F(PlayedSceneTest, OnTheStage) {
    Watch("test", R"(
        music calm
        stage garden-night
        Nora enters left, wears work
        Nora takes prop/letter in left hand
        Nora waves, happy
        put item/CN middle 0 200, size 2, in 0.4s
        put world/sign-old left 100 50, in 0.2s
        Tom enters right
        Nora: it fell
        Tom 1s, cross: nearly everything
        Edda enters middle from right
        Edda thinks, thoughtful
        + Tom nods, calm
        Edda laughs, amused: his favourite word
        Nora shows prop/letter in left hand
        Nora: lovely
        Nora drops prop/letter from left hand
        Tom goes to 500
        balloon away
        remove item/CN, in 0.4s
        remove world/sign-old, in 0.2s
        Edda leaves
        Tom happy: it fell
        Tom leaves left
        Nora wears everyday
        curtain)");
    Watch("once more", R"(
        stage hall
        Nora enters left
        Nora: it fell
        curtain)");
    witness.ExpectAsKept();
}

TEST_F(PlayedSceneTest, InTheGarden) {
    Watch("in the garden", R"(
        time night
        Nora wears festive
        Nora stands beside Letter Box
        Tom stands at Dance 5
        camera on Letter Box, distance 12, above 1, in 0.5s
        Nora waves, happy: it fell
        + wait 1
        Tom arrives beside Gate
        Tom takes prop/hammer
        Tom works, cross
        Tom takes prop/umbrella-open in left hand
        Tom 1s: nearly everything
        repair Letter Box, Edda digs happy with prop/spade
        Tom drops prop/hammer
        Tom goes to Dance 3
        show Bunting
        move Bunting by 0 1 0, in 0.3s
        hide Bunting
        camera free
        wait 0.5
        camera held
        thunder 0.5, in 0.1s
        wait 0.5
        picture hall-old hall, in 0.3s, over 0.5s: lovely
        season stormy
        wait 2.5
        season summer
        time day
        picture away, in 0.3s
        show Bunting
        move Bunting by 0 1 0
        hide Bunting)");
    witness.ExpectAsKept();
}

// Up to what must not be missed everything is as if it had been watched, and the rest is played.
TEST_F(PlayedSceneTest, Skipped) {
    skipAfter = 1.5;
    Watch("on the stage", R"(
        music merry
        stage garden-night
        Nora enters left
        Nora waves, happy: it fell
        sound story/bell
        put item/CN right 0 200, size 2
        Tom enters right, wears work
        Tom takes prop/letter
        Tom goes to 500
        Edda enters middle from right
        Edda leaves
        picture story/garden story/hall: lovely
        picture away
        Tom 2s, cross: nearly everything
        ask name
        wait 0.5
        Nora wears festive
        Nora stands beside Gate
        curtain)");
    skipAfter = 0.5;
    Watch("before the curtain is up", R"(
        stage hall
        Nora enters left
        Nora: it fell
        curtain)");
    skipAfter = 0.3;
    Watch("up to a question", R"(
        wait 1
        stage hall
        Nora enters left
        ask name
        wait 0.5
        curtain)");
    skipAfter = 0.3;
    Watch("in the garden", R"(
        time night
        camera on Gate, distance 9, in 2s
        Nora goes to Dance 1
        Nora takes prop/letter
        Nora cheers, happy: it fell
        thunder 0.5
        show Bunting
        move Bunting by 0 1 0, in 3s
        repair Letter Box
        hide Bunting
        time day)");
    witness.ExpectAsKept();
}

// What people do by themselves, with a remark in passing.
TEST_F(PlayedSceneTest, BetweenTheScenes) {
    Clock::Advance(3600); // nobody remembers what has been said before
    WorldCharacter& tom = *WorldCharacterController::Instance->GetWorldCharacter("Tom");
    auto clips = [](const char* body, const char* face) {
        return WorldCharacterAnimationSet::Clips{Gestures::Body(body), Gestures::Face(face)};
    };
    const WorldCharacterAnimationSet habit = {.Intro = clips("waves", "happy"),
                                              .Main = clips("sweeps", "calm"),
                                              .Outro = clips("bows", "proud"),
                                              .MinDuration = 3,
                                              .MaxDuration = 3,
                                              .SpeechLines = {{"WORLD/SPEECH/TOM_CLOUDS"}},
                                              .Props = {{"right hand", Figures::Prop("prop/broom")}},
                                              .FaceCamera = true};
    auto& seat = World::Instance->WorldTransform->AddChild<WorldAnimationSocket>("Seat");
    seat.Object().SetPosition({402, 0, 380});
    seat.Object().SetRotation(Quat::Euler({0, 90, 0}));
    seat.CooldownTime = 60;
    seat.Seat = {0.25f, 0.45f};
    seat.CharactersList = {{"Tom", {{habit}}, {}}};
    tom.NavMeshAgent->Warp({400, 0, 380});
    Clock::Advance(60);
    Frames(2);
    ASSERT_TRUE(tom.EnterSocket(seat, false));
    Watch("Tom sits down", 9);
    Clock::Advance(3600);
    Dialogs::Open<PlayForDiamondsDialog>();
    ASSERT_TRUE(tom.EnterSocket(seat, false));
    Watch("Tom keeps quiet behind a window", 8);
    Dialogs::CloseAll();
    Engine::RunFor(1);

    seat.Seat = {};
    seat.CharactersList = {{"Tom",
                            {},
                            {"workbench", "", "test",
                             Outline::Read(R"(
        Tom takes prop/hammer
        Tom works, cross
        Tom drops prop/hammer
        Tom nods, happy)")
                                 .Below}}};
    ASSERT_TRUE(tom.EnterSocket(seat, true));
    Watch("Tom works", 5);
    witness.ExpectAsKept();
}
