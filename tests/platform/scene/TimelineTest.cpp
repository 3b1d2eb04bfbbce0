/*
 * Plays short timelines on a PlayableDirector and checks what reaches the scene: positions, a
 * light that is shown or hidden, and methods called by name. A test builds a Timeline, hands it
 * over with Use, binds names where other objects take part, and calls Play. Engine frames then
 * move director.Time on, while the Chest on the director's own object writes down the signals it
 * hears. The fixture asks for ten frames a second, so the times in the tests are counted in steps
 * of a tenth.
 */
#include "tests/platform/EngineTest.h"

#include "base/Text.h"
#include "platform/Audio.h"
#include "platform/Timeline.h"
#include "platform/Tween.h"

using namespace ORVO;

namespace {

using Action = TimeControlClip::ActionType;
using Condition = TimeControlClip::ConditionType;

// A chest that waits to be tapped: it writes down what the timeline tells it.
class Chest : public Component {
public:
    std::vector<std::string> Heard;
    // Runs inside the timeline's call, after the name has been written down, so a test can switch
    // the object off or start another timeline in the middle of a step. It stays empty in tests
    // that only listen.
    std::function<void(const std::string&)> Does;
    // Empties the record while reading it, so a second call gives only what was heard since the
    // first.
    std::string Said() { return Join(std::exchange(Heard, {}), " "); }

protected:
    void ListClipEvents(ClipEvents& events) override {
        // Each lambda keeps its own copy of the name, because it is called long after this loop
        // has ended and a reference would then point at nothing.
        for (std::string name : {"begin", "wait", "open", "end", "creak"})
            events.Knows(name, [this, name] {
                Heard.push_back(name);
                if (Does)
                    Does(name);
            });
    }
};

class TimelineTest : public EngineTest {
protected:
    TimelineTest() {
        Engine::SetTargetFrameRate(10);
        // The flag is read anew at each question, so a test can change the answer while the
        // timeline runs. Any name but "tapped" gets false.
        director.Object().Add<TimeControlConditionResponder>().ConditionCheckerMethod =
            [this](const std::string& name) { return name == "tapped" && tapped; };
    }
    void Play(const Timeline& timeline) {
        director.Use(timeline);
        director.Play();
    }
    // Two seconds at 60 frames a second, with the clip under test added last. Both markers are
    // called "again": a jump to 0.4 plays "wait" and "open" once more, a jump to 1.5 would play
    // neither.
    static Timeline Steered(TimeControlClip clip) {
        return Timeline(2, 60)
            .Signal(0.45f, "wait")
            .Signal(0.95f, "open")
            .Control({.Start = 0.4f, .End = 0.5f, .MarkerLabel = "again"})
            .Control({.Start = 1.5f, .End = 1.6f, .MarkerLabel = "again"})
            .Control(std::move(clip));
    }

    // The order of these members matters: director is made from chest, so chest has to be declared
    // first.
    Chest& chest = Scenes::AddRoot<Chest>("chest");
    PlayableDirector& director = chest.Object().Add<PlayableDirector>();
    bool tapped = false;
};

}

TEST_F(TimelineTest, MovesItsObjectsTogether) {
    SceneObject &lid = chest.Object().AddChild("lid"), &light = chest.Object().AddChild("light");
    // No curve below gives 7, so this value shows both that the lid is untouched before its first
    // clip and that it is put back later.
    lid.SetLocalPosition({7, 0, 0});
    // The clip's event counts from the clip's start: 0.2 + 0.1 puts "creak" at 0.3. The chest
    // hears it, although it is the lid that moves.
    director.Use(Timeline(1)
                     .Animate("lid", 0.2f, Clip("up", 0.2f).MoveX("", {{0, 0}, {0.2f, 2}}).At(0.1f, "creak"))
                     .Animate("lid", 0.6f, Clip("down", 0.4f).MoveX("", {{0, 2}, {0.4f, 0}}))
                     .Show("light", 0.25f, 0.65f)
                     .Signal(0, "begin")
                     .Signal(1, "end"));
    director.Bind("lid", lid);
    director.Bind("light", light);
    // Sets the scene for time 0 without playing: the light is hidden at once, as its span begins
    // at 0.25. "begin" must still be heard just once, after Play.
    director.Evaluate();
    EXPECT_FALSE(light.IsActive());
    director.Play();

    struct Moment {
        double Time;
        float Lid;
        bool Light;
        const char* Said;
    };
    Engine::Frame(); // begins with the next one
    // Between the clips the lid keeps the last value, 2. At 0.7 the second clip is 0.1 into its
    // 0.4 seconds, a quarter of the way from 2 to 0, which gives 1.5.
    for (Moment moment :
         {Moment{0.1, 7, false, "begin"}, Moment{0.3, 1, true, "creak"}, Moment{0.5, 2, true, ""},
          Moment{0.7, 1.5f, false, ""}, Moment{0.8, 1, false, ""}, Moment{1, 0, false, "end"}}) {
        // The small allowance keeps a rounding error in the added-up time from costing one frame
        // too many.
        while (director.Time < moment.Time - 0.01)
            Engine::Frame();
        EXPECT_NEAR(lid.LocalPosition().X, moment.Lid, 0.01f) << moment.Time;
        EXPECT_EQ(light.IsActive(), moment.Light) << moment.Time;
        EXPECT_EQ(chest.Said(), moment.Said) << moment.Time;
    }
    EXPECT_FALSE(director.IsPlaying());

    // Another object takes the part, and the first one stands as it was built.
    SceneObject& other = chest.Object().AddChild("other");
    director.Bind("lid", other);
    EXPECT_EQ(lid.LocalPosition().X, 7);
    director.Time = 0.3;
    director.Evaluate();
    EXPECT_NEAR(other.LocalPosition().X, 1, 0.01f);
    // The clips there fill 0.2 to 0.4 and 0.5 to 0.7. Each of these starts makes a third one of
    // 0.2 seconds overlap: begun at 0.4, for example, it would last until 0.6.
    for (float late : {0.1f, 0.2f, 0.4f, 0.5f})
        EXPECT_THROW(Timeline(1)
                         .Animate("lid", 0.2f, Clip("up", 0.2f))
                         .Animate("lid", 0.5f, Clip("down", 0.2f))
                         .Animate("lid", late, Clip("up again", 0.2f)),
                     Error)
            << late;
}

TEST_F(TimelineTest, RunsInACircleUntilTheConditionHolds) {
    struct Case {
        const char* Name;
        TimeControlClip Clip;
        const char* Waiting; // in two seconds
        const char* Tapped;  // and in the next two
    };
    // While "tapped" is false the clip jumps back each time it is reached. A jump to 0.5 lands
    // behind "wait" at 0.45, so only "open" comes again; frame 30 of 60 a second is the same
    // place. The clip from 1.02 to 1.03 falls between two frames and must act all the same.
    for (const Case& c : {
             Case{"to a marker, the first of its name",
                  {1, 1.1f, Action::JumpToMarker, Condition::ConditionIsFalse, "tapped", "", "again"},
                  "wait open wait open wait",
                  "end"},
             Case{"to a time",
                  {1, 1.1f, Action::JumpToTime, Condition::ConditionIsFalse, "tapped", "", "", 0.5f},
                  "wait open open",
                  "end"},
             Case{"to a frame",
                  {1, 1.1f, Action::JumpToFrame, Condition::ConditionIsFalse, "tapped", "", "", 0, 30},
                  "wait open open",
                  "end"},
             Case{"shorter than a frame",
                  {1.02f, 1.03f, Action::JumpToTime, Condition::ConditionIsFalse, "tapped", "", "", 0.5f},
                  "wait open open",
                  "end"},
             Case{"never", {1, 1.1f, Action::JumpToTime, Condition::Never}, "wait open end", ""},
         }) {
        tapped = false;
        Play(Steered(c.Clip).Signal(1.9f, "end"));
        Engine::RunFor(2.1);
        EXPECT_EQ(chest.Said(), c.Waiting) << c.Name;
        tapped = true;
        Engine::RunFor(2);
        std::string said = chest.Said();
        // Only the ending is compared, since signals left over from the last round may come before
        // "end".
        EXPECT_TRUE(said.ends_with(c.Tapped)) << c.Name << ": " << said;
        EXPECT_FALSE(director.IsPlaying()) << c.Name;
    }
}

TEST_F(TimelineTest, PausesOnceUntilItIsLetGoOn) {
    SceneObject& lid = chest.Object().AddChild("lid");
    // The lid's curve rises by one in each second, so its X can be compared with the director's
    // time directly.
    director.Use(Steered({.Start = 0.7f, .End = 0.9f, .Action = Action::Pause})
                     .Animate("lid", 0, Clip("lift", 2).MoveX("", {{0, 0}, {2, 2}})));
    director.Bind("lid", lid);
    director.Play();
    Engine::RunFor(2);
    EXPECT_EQ(chest.Said(), "wait");
    EXPECT_NEAR(lid.LocalPosition().X, director.Time, 0.01) << "what it moves waits, too";
    EXPECT_EQ(director.Speed, 0);
    director.Speed = 1;
    Engine::RunFor(0.3);
    // Half a second from here leads through the clip and past 0.95. The second "open" proves that
    // the clip does not stop the same run twice.
    director.Time = 0.6; // past the same clip once more
    Engine::RunFor(0.5);
    EXPECT_EQ(chest.Said(), "open open");
    Play(Steered({.Start = 0.7f, .End = 0.9f, .Action = Action::Pause}));
    Engine::RunFor(2);
    EXPECT_EQ(chest.Said(), "wait") << "whoever opens the next one waits again";
}

TEST_F(TimelineTest, WhatHasGoneMakesNoSound) {
    SceneObject& lid = chest.Object().AddChild("lid");
    director.Use(Timeline(1)
                     .Sound("lid", 0.2f, "world/thunder")
                     .Sound("lid", 0.4f, "world/thunder")
                     .Sound("lid", 0.8f, "world/thunder"));
    director.Bind("lid", lid);
    director.Play();
    Engine::RunFor(0.6);
    // Two sounds have been started by now, at 0.2 and 0.4, and they share one source.
    EXPECT_EQ(Scenes::All<AudioSource>().size(), 1u);
    // The sound at 0.8 now has no object to come from, and the timeline must still run to its end.
    lid.Destroy();
    Engine::RunFor(1);
    EXPECT_FALSE(director.IsPlaying());
}

TEST_F(TimelineTest, StopsWithItsObjectAndWhenAMethodSaysSo) {
    // "begin" and "open" lie at the same moment. Once "begin" has switched the object off, "open"
    // must not follow even within that step, and switching the object on again does not resume the
    // timeline.
    Play(Timeline(1).Signal(0.2f, "begin").Signal(0.2f, "open").Signal(0.5f, "end"));
    chest.Does = [&](const std::string& name) {
        if (name == "begin")
            chest.Object().SetActive(false);
    };
    Engine::RunFor(2);
    chest.Object().SetActive(true);
    Engine::RunFor(2);
    EXPECT_EQ(chest.Said(), "begin");
    EXPECT_THROW(
        director.Use(Timeline(1).Control({.Action = Action::JumpToMarker, .MarkerToJumpTo = "nowhere"})),
        Error);
    EXPECT_THROW(director.Bind("nobody", chest.Object()), Error);
}

TEST_F(TimelineTest, WhereNobodyAnswersNoConditionHolds) {
    // The fixture's chest has a responder, so this needs an object of its own without one. The
    // unanswered question counts as false, the jump is not taken and the timeline ends.
    Chest& other = Scenes::AddRoot<Chest>("other");
    PlayableDirector& alone = other.Object().Add<PlayableDirector>();
    alone.Use(Steered({.Start = 1,
                       .End = 1.1f,
                       .Action = Action::JumpToTime,
                       .Condition = Condition::ConditionIsTrue,
                       .ConditionName = "tapped"}));
    alone.Play();
    Engine::RunFor(3);
    EXPECT_EQ(other.Said(), "wait open");
    EXPECT_FALSE(alone.IsPlaying());
}

TEST_F(TimelineTest, FollowsTheTimeOfTheGame) {
    Play(Timeline(9));
    Frames(2);
    // Three frames of 0.1 seconds at fourfold speed make 1.2 seconds of the timeline.
    Time::SetScale(4);
    const double before = director.Time;
    Frames(3);
    EXPECT_NEAR(director.Time - before, 1.2, 1e-6);
    // One picture now covers 0.4 seconds in four steps of 0.1. Play is called in the first, and
    // the other three bring the new timeline to 0.3.
    After(chest, 0.1, [this] { Play(Timeline(9)); });
    Frames();
    EXPECT_NEAR(director.Time, 0.3, 1e-6) << "begun in the first of the picture's four steps";
}

TEST_F(TimelineTest, AMethodMayPutAnotherInItsPlace) {
    // "wait" shares its moment with "open" but comes after it, so it is dropped together with
    // "end" when "open" puts the other timeline in place.
    Play(Timeline(1).Signal(0.15f, "begin").Signal(0.2f, "open").Signal(0.2f, "wait").Signal(0.5f, "end"));
    chest.Does = [&](const std::string& name) {
        if (name == "open")
            Play(Timeline(1).Signal(0.1f, "creak"));
    };
    Engine::RunFor(2);
    EXPECT_EQ(chest.Said(), "begin open creak");
}

TEST_F(TimelineTest, ANewOneWaitsUntilItIsPlayed) {
    SceneObject& lid = chest.Object().AddChild("lid");
    Play(Timeline(1).Animate("lid", 0, Clip("lift", 1).MoveX("", {{0, 0}, {1, 5}})));
    director.Bind("lid", lid);
    Engine::RunFor(0.5);
    // Use ends the timeline that is running and goes back to time 0, but starts nothing by itself.
    director.Use(Timeline(1).Signal(0.2f, "creak"));
    Engine::RunFor(0.5);
    EXPECT_EQ(director.Time, 0);
    chest.Object().SetActive(false);
    // A Play on an inactive object is not remembered: nothing starts when the object comes back,
    // and it takes another Play to hear "creak".
    director.Play(); // nobody is there
    chest.Object().SetActive(true);
    Engine::RunFor(1);
    EXPECT_EQ(chest.Said(), "");
    director.Play();
    Engine::RunFor(1);
    EXPECT_EQ(chest.Said(), "creak");
}
