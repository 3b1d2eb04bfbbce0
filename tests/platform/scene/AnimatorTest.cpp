/*
 * Runs an `Animator` through small controllers and checks the poses, events and states that come
 * out frame by frame. The fixture puts a `Dialog` above the animator, whose clips mostly move the
 * object "panel"; their events reach the `Dialog`, which notes them in `Heard` and may act on them
 * through `Does`. The tests count in frames of 0.1 s. The first frame after `Play` shows the pose
 * at time 0, and time runs from the second frame on, so three frames stand for 0.2 s.
 */
#include "tests/platform/EngineTest.h"

#include "base/Text.h"
#include "platform/Animator.h"
#include "platform/Controls.h"
#include "platform/Drawing.h"
#include "platform/Interface.h"
#include "platform/Timeline.h"
#include "platform/Tween.h"

using namespace ORVO;

namespace {

// Answers the events of clips by writing them down, with where the clip stands.
class Dialog : public Component {
public:
    std::vector<std::string> Heard;
    // Runs inside the animator's step, after the event has been noted, so what it does to the
    // animator happens in the middle of that step.
    std::function<void(const std::string&)> Does;
    float Glow = 0.25f;

    // Empties the notes as it reads them, so an expectation sees just what came since the last
    // call.
    std::string Said() { return Join(std::exchange(Heard, {}), " "); }
    void Hear(const std::string& event) {
        Heard.push_back(event);
        if (Does)
            Does(event);
    }

protected:
    // What is listed with `Needs` is reported by `MissingClipEvents` when no clip calls it. What
    // is listed with `Knows` or `KnowsText` may go uncalled.
    void ListClipEvents(ClipEvents& events) override {
        events.Needs("Opened", [this] { Hear("opened"); });
        events.Needs("Closed", [this] { Hear("closed"); });
        // Notes where the panel stands at the moment of the event, which shows whether the pose
        // was set for the event's own time or for the end of the frame.
        events.Knows("Blink", [this] {
            Hear(
                "blink " +
                Fixed(Object().GetInChildren<Animator>()->Object().FindChild("panel")->LocalPosition().X, 1));
        });
        events.KnowsText("Text", [this](const std::string& text) { Hear(text); });
    }
    // Lets a clip's `Field` track reach `Glow` by name. Null tells the animator that this
    // component has no such field.
    float* AnimatedField(std::string_view name) override { return name == "Glow" ? &Glow : nullptr; }
};

// A straight way from one X to the other. With the usual length of 0.4 s it takes four frames, so
// from 1 to 5 the panel moves by 1 a frame.
Clip Slide(const char* name, float from, float to, float length = 0.4f) {
    return Clip(name, length).MoveX("panel", {{0, from}, {length, to}});
}

class AnimatorTest : public EngineTest {
protected:
    AnimatorTest() {
        // The step of 0.1 s that follows from this is behind nearly all numbers below; another
        // rate would change them.
        Engine::SetTargetFrameRate(10);
        animator.Object().AddChild("panel").AddChild("icon");
    }
    void Play(const AnimatorController& controller) { animator.Use(controller); }
    float X() const { return animator.Object().FindChild("panel")->LocalPosition().X; }

    // Has to stand before `animator`, which is made from it: members are initialised in the order
    // in which they are declared.
    Dialog& dialog = Scenes::AddRoot<Dialog>("dialog");
    Animator& animator = dialog.Object().AddChild<Animator>("visuals");
};

}

TEST_F(AnimatorTest, OpensAndCloses) {
    Play(AnimatorController("dialog")
             .Trigger("Open")
             .Trigger("Close")
             .State("Hidden")
             .State("Open", Slide("open", 1, 5).At(0.4f, "Opened").At(0.2f, "Blink"))
             .State("Close", Slide("close", 5, 9).At(0.4f, "Closed"))
             .OnAny("Open", "Open")
             .OnAny("Close", "Close"));
    Frames(2);
    EXPECT_TRUE(animator.HasParameter("Open"));
    EXPECT_FALSE(animator.HasParameter("Unknown"));
    // A trigger that the controller doesn't have is passed over without an error.
    animator.SetTrigger("Unknown");
    animator.SetTrigger("Open");
    // Setting a trigger doesn't change the pose yet; the next step does, even one of no length.
    EXPECT_EQ(X(), 0);
    animator.Advance(0);
    EXPECT_EQ(X(), 1) << "shows the first pose at once";
    Frames();
    EXPECT_EQ(X(), 1) << "time counts from the next frame on";
    Frames();
    EXPECT_NEAR(X(), 2, 1e-4f);
    Frames(3);
    // Blink stands at 0.2 s, halfway from 1 to 5, so it sees the panel at 3.
    EXPECT_EQ(dialog.Said(), "blink 3.0 opened");
    EXPECT_EQ(X(), 5);

    // A clip that has ended leaves its values to others.
    MoveLocalXTo(*animator.Object().FindChild("panel"), 7, 0.1);
    Frames(2);
    EXPECT_EQ(X(), 7);

    EXPECT_EQ(animator.CurrentState(), "Open");
    animator.SetTrigger("Close");
    // The dialog goes off from within its own clip's event, as a closing dialog would.
    dialog.Does = [&](const std::string&) { dialog.Object().SetActive(false); };
    Frames(6);
    EXPECT_EQ(dialog.Said(), "closed");
    animator.SetTrigger("Open"); // an inactive one doesn't listen
    dialog.Object().SetActive(true);
    EXPECT_EQ(X(), 0) << "back to what it was built with";
    Frames(8);
    EXPECT_EQ(dialog.Said(), "");
    EXPECT_EQ(animator.CurrentState(), "Hidden");
    // "Hidden" moves nothing, yet the panel goes back when the object comes on again, because
    // other clips of the controller drive its X.
    animator.Object().FindChild("panel")->SetLocalPosition({7, 0});
    dialog.Object().SetActive(false);
    dialog.Object().SetActive(true);
    EXPECT_EQ(X(), 0) << "whoever moved it";
}

TEST_F(AnimatorTest, BeginsAnewEachTimeItIsShown) {
    Play(AnimatorController("present")
             .Bool("Taken")
             .State("Open", Slide("open", 1, 5).At(0.4f, "Opened"))
             .State("Gone", Slide("gone", 5, 9))
             .When("Open", {"Taken"}, "Gone"));
    // Each round has to find the animator as new: in "Open", at time 0 and with "Taken" false. If
    // "Taken" stayed true, the second round would go to "Gone" and miss "opened".
    for (int time = 1; time <= 3; ++time) {
        Frames(3);
        // Switching off the component holds the clip at 0.2 s, where X is 3. Switching off its
        // object, further down, makes it start over.
        animator.SetEnabled(false);
        Frames(5);
        animator.SetEnabled(true); // it has only been held, and goes on
        EXPECT_NEAR(X(), 3, 1e-4f) << time;
        Frames(3);
        EXPECT_EQ(dialog.Said(), "opened") << time;
        animator.SetBool("Taken", true);
        Frames(2);
        EXPECT_EQ(animator.CurrentState(), "Gone") << time;
        // In the second and third round the animator is still disabled while its object goes off
        // and on. It must start over all the same once it is enabled.
        animator.SetEnabled(time == 1); // or only once its object is there again
        dialog.Object().SetActive(false);
        dialog.Object().SetActive(true);
        animator.SetEnabled(true);
    }
}

// As a window that opens whenever it is switched on.
TEST_F(AnimatorTest, WhoeverWakesUpWithItMaySayWhatItPlays) {
    struct Opens : Component {
        // When the object comes on, this hook runs on the parent before the animator below has
        // woken. The trigger must be kept until then, not lost as one set on an inactive animator
        // is.
        void OnEnable() override { Object().GetInChildren<Animator>()->SetTrigger("Open"); }
    };
    Play(AnimatorController("window")
             .Trigger("Open")
             .State("Hidden")
             .State("Open", Slide("open", 1, 5))
             .On("Hidden", "Open", "Open"));
    // Adding it calls `OnEnable` at once, so the controller with its trigger must already be in
    // use.
    dialog.Object().Add<Opens>();
    for (int time = 1; time <= 3; ++time) {
        Frames(6);
        EXPECT_EQ(X(), 5) << time;
        dialog.Object().SetActive(false);
        dialog.Object().SetActive(true);
    }
}

TEST_F(AnimatorTest, EachEventComesOnceInEachPass) {
    Play(AnimatorController("loop").State("Loop", Clip("loop", 0.03f, true)
                                                      .At(0, "Text", "a")
                                                      .At(0.02f, "Text", "b")
                                                      .MoveX("panel", {{0, 0}, {0.03f, 3}})));
    Frames();
    EXPECT_EQ(dialog.Said(), "a") << "the first pose, and what stands at its moment";
    Frames();
    // The frame of 0.1 s covers three passes of 0.03 s and 0.01 s more. The "a" at time 0 comes
    // whenever a new pass begins, and the clip ends at 0.01 s, where X is 1.
    EXPECT_EQ(dialog.Said(), "b a b a b a");
    EXPECT_NEAR(X(), 1, 1e-3f);
    animator.Advance(0.01f);
    EXPECT_NEAR(X(), 2, 1e-3f);
    // `Advance` moves to 0.02 s, just where "b" stands, without calling it. The next frame does so
    // once, though no time passes at speed 0.
    EXPECT_EQ(dialog.Said(), "");
    animator.Speed = 0;
    Frames(3);
    EXPECT_EQ(dialog.Said(), "b") << "where it was advanced to stands an event, and then it holds";
}

// A designer has mistyped it.
TEST_F(AnimatorTest, AnEventThatNobodyKnowsIsNamed) {
    // The number of errors the test is meant to log. The mistyped event costs one and doesn't stop
    // the clip.
    ExpectedErrors = 1;
    Play(AnimatorController("dialog").State("Open", Slide("open", 1, 5).At(0.1f, "Opend")));
    Frames(6);
    EXPECT_NE(Log::Recent().back().find("'visuals' calls 'Opend'"), std::string::npos);
    EXPECT_EQ(X(), 5) << "it goes on";
}

TEST_F(AnimatorTest, AdvancingFarShowsTheLastPose) {
    Play(AnimatorController("mushroom")
             .Int("Layers", 2)
             .State("Full", Slide("full", 0, 1))
             .State("Half", Slide("half", 1, 2).At(0.1f, "Blink").At(0.4f, "Opened"))
             .When("Full", {"Layers", AnimatorController::Test::Equals, 1}, "Half"));
    animator.SetInt("Layers", 1);
    // Takes the way to "Half" and runs to its end in one call. "Blink", which it jumps over, isn't
    // called later either; "Opened" stands at the very end and still comes.
    animator.Advance(100);
    EXPECT_EQ(X(), 2);
    EXPECT_EQ(dialog.Said(), "");
    Frames(3);
    EXPECT_EQ(dialog.Said(), "opened") << "an event where it stopped comes with the next step";
}

TEST_F(AnimatorTest, ANumberOpensAWay) {
    using Test = AnimatorController::Test;
    // Each test compares "Layers" with 2, and the text lists the values that open the way:
    // `Differs` lets 1 and 3 through, so "13".
    for (auto [test, open] :
         {std::pair{Test::Equals, "2"}, {Test::Differs, "13"}, {Test::Greater, "3"}, {Test::Less, "1"}}) {
        const AnimatorController controller = AnimatorController("mushroom")
                                                  .Int("Layers", 2)
                                                  .State("Here")
                                                  .State("There")
                                                  .When("Here", {"Layers", test, 2}, "There");
        std::string went;
        for (int layers : {1, 2, 3}) {
            // Using the controller again puts it back into "Here" with "Layers" at 2, so no value
            // is left over from the round before.
            Play(controller);
            if (layers != 2) // which it begins with
                animator.SetInt("Layers", layers);
            Frames(2);
            went += animator.CurrentState() == "There" ? ToText(layers) : "";
        }
        EXPECT_EQ(went, open);
    }
}

TEST_F(AnimatorTest, StatesFollowEachOther) {
    Play(AnimatorController("chain")
             .Trigger("Go")
             .Bool("Shaking")
             .State("Wait")
             .State("One", Slide("one", 0, 1, 0.15f).Turn("panel", {{0, 0}, {0.15f, 40}}).At(0.15f, "Opened"))
             .State("Two", Slide("two", 10, 20, 0.2f))
             .State("Rest")
             .State("Shake", Clip("shake", 1, true).Turn("panel", {{0, 5}, {1, 5}}))
             .On("Wait", "Go", "One")
             .AtEnd("One", "Two")
             .AtEnd("Two", "Rest")
             .When("Rest", {"Shaking"}, "Shake")
             .When("Shake", {"Shaking", AnimatorController::Test::IsNot}, "Rest"));
    auto turned = [&] { return animator.Object().FindChild("panel")->LocalRotation().Euler().Z; };
    animator.SetTrigger("Go");
    Frames(2);
    // One frame into "One" the turn is 40 * 0.1 / 0.15, about 26.7 degrees.
    EXPECT_NEAR(turned(), 26.6f, 5);
    Frames();
    EXPECT_EQ(dialog.Said(), "opened") << "before the state is left";
    // At 0.2 s "One" has been over for 0.05 s. "Two" takes that on and stands at 10 + 10 * 0.05 /
    // 0.2 = 12.5.
    EXPECT_NEAR(X(), 12.5f, 1e-3f) << "time left over goes into the next state";
    EXPECT_EQ(turned(), 0) << "not driven there, so it goes back";
    Frames(2);
    EXPECT_EQ(animator.CurrentState(), "Rest");
    EXPECT_EQ(X(), 0);
    animator.SetBool("Shaking", true);
    Frames(2);
    EXPECT_NEAR(turned(), 5, 1e-3f);
    animator.SetBool("Shaking", false);
    Frames();
    EXPECT_EQ(animator.CurrentState(), "Rest");
    // `Play` needs no way between the states and shows the first pose at once. For a state that
    // the controller doesn't have it throws.
    animator.Play("Two");
    EXPECT_EQ(X(), 10);
    EXPECT_THROW(animator.Play("Nowhere"), Error);
}

TEST_F(AnimatorTest, HandlersMayTakeItOver) {
    AnimatorController controller =
        AnimatorController("hop")
            .Trigger("Next")
            .State("Hop", Slide("hop", 0, 4, 0.04f).At(0.01f, "Blink").At(0.02f, "Opened"))
            .State("Next", Slide("next", 50, 60))
            .On("Hop", "Next", "Next");
    struct Case {
        const char* Name;
        std::function<void(Animator&)> Does;
        // Where the panel stands afterwards: 1 where the clip is stopped at the event, 0 where it
        // begins again, 50 where "Next" has taken over.
        float X;
    };
    for (const Case& c : {
             Case{"held", [](Animator& a) { a.Speed = 0; }, 1},
             Case{"switched off", [](Animator& a) { a.SetEnabled(false); }, 1},
             Case{"its object switched off", [](Animator& a) { a.Object().SetActive(false); }, 1},
             Case{"rebound", [](Animator& a) { a.Rebind(); }, 0},
             Case{"left", [](Animator& a) { a.SetTrigger("Next"); }, 50},
             Case{"sent elsewhere", [](Animator& a) { a.Play("Next"); }, 50},
             Case{"taken away", [](Animator& a) { a.Use(nullptr); }, 1},
         }) {
        dialog.Does = [&](const std::string&) { c.Does(animator); };
        // Undoes what the case before may have left behind: speed 0, an inactive object or a
        // disabled animator.
        animator.Speed = 1;
        animator.Object().SetActive(true);
        animator.SetEnabled(true);
        Play(controller);
        Frames(2);
        EXPECT_EQ(dialog.Said(), "blink 1.0") << c.Name << ": the rest of the step is dropped";
        EXPECT_NEAR(X(), c.X, 1e-4f) << c.Name;
    }
}

TEST_F(AnimatorTest, DrivesAllKindsOfValues) {
    SceneObject& panel = *animator.Object().FindChild("panel");
    SceneObject& icon = *panel.FindChild("icon");
    auto& sprite = icon.Add<SpriteRenderer>();
    sprite.Picture = Sprites::Get("ui/spot");
    // With a `CanvasGroup` on the panel, `Fade` drives the group's alpha and leaves the tint of
    // the sprite beside it alone. The icon has no group, so there the tint's alpha fades.
    auto& group = panel.Add<CanvasGroup>();
    auto& back = panel.Add<SpriteRenderer>();
    panel.Add<Dialog>();
    // The button has no field "Glow", so the search has to go on to the `Dialog` on the same
    // object.
    panel.Add<Button>(); // which knows nothing of glowing
    Play(AnimatorController("all")
             .Trigger("Off")
             .State("All", Clip("all", 0.1f)
                               .Scale("panel", {{0, 1}, {0.1f, 2}})
                               .Fade("panel", {{0, 1}, {0.1f, 0.5f}})
                               .Fade("panel/icon", {{0, 1}, {0.1f, 0.5f}})
                               .Tint("panel/icon", {{0, Color()}, {0.1f, {0.2f, 0.4f, 0.6f, 0.5f}}})
                               .Field("panel", "Glow", {{0, 1}, {0.1f, 3}})
                               .Picture("icon", {{0, "ui/panel"}, {0.1f, "ui/ribbon"}})
                               .Active("icon", {{0, true}, {0.1f, false}}))
             .State("Off")
             .OnAny("Off", "Off"));
    Frames();
    animator.Advance(0.05f);
    // Scale grows in X and Y while Z stays 1.
    EXPECT_EQ(panel.LocalScale(), Vec3(1.5f, 1.5f, 1));
    EXPECT_NEAR(sprite.Tint.R, 0.6f, 0.01f) << "halfway";
    Frames(2);
    EXPECT_EQ(panel.LocalScale(), Vec3(2, 2, 1));
    EXPECT_EQ(group.Alpha, 0.5f);
    EXPECT_EQ(back.Tint.A, 1) << "it fades with its group";
    EXPECT_EQ(sprite.Tint, (Color{0.2f, 0.4f, 0.6f, 0.5f}));
    EXPECT_EQ(panel.Get<Dialog>()->Glow, 3);
    EXPECT_EQ(sprite.Picture, Sprites::Get("ui/ribbon"));
    EXPECT_FALSE(icon.IsActive());
    // "Off" has no clip, so whatever "All" drove must return to its built value, down to the
    // picture and the switched-off icon.
    animator.SetTrigger("Off");
    Frames();
    EXPECT_EQ(panel.LocalScale(), Vec3(1, 1, 1));
    EXPECT_EQ(group.Alpha, 1);
    EXPECT_EQ(panel.Get<Dialog>()->Glow, 0.25f);
    EXPECT_EQ(sprite.Picture, Sprites::Get("ui/spot"));
    EXPECT_TRUE(icon.IsActive());
}

// A dialog takes off what its clip still moves.
TEST_F(AnimatorTest, WhatHasBeenTakenOffIsLeftOut) {
    SceneObject& panel = *animator.Object().FindChild("panel");
    SpriteRenderer& sprite = panel.Add<SpriteRenderer>();
    Play(
        AnimatorController("glow").State("Glow", Clip("glow", 0.4f)
                                                     .Fade("panel", {{0, 1}, {0.4f, 0.5f}})
                                                     .Material("panel", "_Glow", {{0, 0}, {0.4f, 1}})
                                                     .Picture("panel", {{0, "ui/panel"}, {0.4f, "ui/ribbon"}})
                                                     .MoveX("panel", {{0, 0}, {0.4f, 4}})));
    Frames(2);
    // Three of the four tracks lose their target halfway. They have to be skipped while `MoveX`
    // runs on to 4, and `Rebind` must not reach for the sprite either.
    panel.Remove(sprite);
    Frames(5);
    EXPECT_EQ(X(), 4);
    animator.Rebind();
    EXPECT_EQ(X(), 0);
}

TEST_F(AnimatorTest, AnElementMovesFromItsAnchor) {
    UiRect& sheet = Scenes::AddRoot<UiRect>("sheet").Centre({}, {1000, 600});
    Animator& mover = sheet.Object().AddChild<Animator>("mover");
    mover.Object().Add<UiRect>().Stretch();
    // Hung from the upper right corner, so the clip's values are offsets from there. In a sheet of
    // 1000 by 600 around its centre the corner is (500, 300), and (-90, -60) from it gives (410,
    // 240).
    UiRect& badge = mover.Object().AddChild<UiRect>("badge").Hang({1, 1}, {0.5f, 0.5f}, {-50, -40}, {20, 20});
    mover.Use(AnimatorController("badge").State(
        "Nod",
        Clip("nod", 0.2f).MoveX("badge", {{0, -50}, {0.2f, -90}}).MoveY("badge", {{0, -40}, {0.2f, -60}})));
    Frames(4);
    EXPECT_EQ(badge.AnchoredPosition(), (Vec2{-90, -60}));
    EXPECT_EQ(badge.Object().LocalPosition(), Vec3(410, 240, 0));
}

TEST_F(AnimatorTest, FadesBetweenStatesAndTakesOtherClips) {
    Play(AnimatorController("walk")
             .State("Stand", Clip("stand", 1, true).MoveX("panel", {{0, 10}, {1, 10}}))
             .State("Walk", Clip("walk", 1, true).MoveX("panel", {{0, 20}, {1, 20}}))
             .State("Sit", Clip("Anim1", 1).MoveX("panel", {{0, 0}, {1, 0}})));
    Frames();
    EXPECT_EQ(X(), 10);
    animator.CrossFade("Walk", 0.2f);
    Frames(2);
    // The fade, too, counts from its second frame: 0.1 of 0.2 s is half, and halfway between 10
    // and 20 is 15.
    EXPECT_NEAR(X(), 15, 1e-3f);
    Frames();
    EXPECT_NEAR(X(), 20, 1e-3f);
    animator.Rebind();
    animator.CrossFade("Walk", 0.2f);
    // Exchanges the clip that is being faded out. The blend keeps the 10 it had; with the new
    // clip's 500 it would give 260.
    animator.ReplaceClip("stand",
                         std::make_shared<Clip>(Slide("nod", 500, 500))); // the one that it comes from
    Frames(2);
    EXPECT_NEAR(X(), 15, 1e-3f) << "blends on from where it was";

    auto lies = std::make_shared<Clip>("lie", 2.5f);
    lies->MoveY("panel", {{0, 6}, {2.5f, 6}});
    // Clips are exchanged by the clip's name, "Anim1", not by the name of the state that plays it.
    // `ClipLength` then tells the length of the new one.
    animator.ReplaceClip("Anim1", lies);
    EXPECT_EQ(animator.ClipLength("Anim1"), 2.5f);
    animator.Play("Sit");
    // The new clip drives only Y, so X is back at its built 0.
    EXPECT_EQ(animator.Object().FindChild("panel")->LocalPosition(), Vec3(0, 6, 0));
    Play(AnimatorController("rest").State("Sit", Clip("Anim1", 1)));
    EXPECT_EQ(animator.ClipLength("Anim1"), 1) << "it was exchanged for the other controller";
    Frames(12); // it has ended, and waits
    // The state's clip has run out, but the exchanged one loops and must set it going again. A
    // track with a single key holds its value throughout.
    animator.ReplaceClip("Anim1", std::make_shared<Clip>(Clip("nod", 1, true).MoveX("panel", {{0, 3}})));
    Frames();
    EXPECT_EQ(X(), 3);
}

TEST_F(AnimatorTest, WhatTwoStatesShowStaysOnBetweenThem) {
    struct Lamp : Component {
        // Counts how often the object came on. Going back to the built state between two clips
        // would switch the icon off and on and make this 2.
        int Lit = 0;
        void OnEnable() override { ++Lit; }
    };
    SceneObject& icon = *animator.Object().FindBelow("icon");
    icon.SetActive(false);
    const Lamp& lamp = icon.Add<Lamp>();
    auto lit = [](const char* name) { return Clip(name, 1).Active("panel/icon", {{0, true}}); };
    Play(AnimatorController("house")
             .State("Evening", lit("evening"))
             .State("Night", lit("night"))
             .State("Day"));
    Frames(2);
    animator.Play("Night");
    EXPECT_EQ(lamp.Lit, 1);
    animator.Play("Day");
    EXPECT_FALSE(icon.IsActive());
}

// Neither the picture in which it is made nor what is placed for that shows it as it was built.
TEST_F(AnimatorTest, WhatIsMadeLateInAFrameIsSeenInItsFirstPose) {
    struct Egg : Component {
        Animator* Hatched = nullptr;
        float Placed = 0;
        void Hatch() {
            Hatched = &Scenes::AddRoot<Animator>("chick");
            Hatched->Object().AddChild("panel");
            Hatched->Use(AnimatorController("chick").State("Hop", Slide("hop", 1, 5)));
        }
        float X() const { return Hatched->Object().Child(0).LocalPosition().X; }
        // Reads the chick's place after the animators have made their step, as something that
        // follows it in the same frame would.
        void OnLateUpdate() override { Placed = Hatched ? X() : 0; }
        void OnDestroy() override { Hatch(); }
    };
    Egg& egg = Scenes::AddRoot<Egg>("egg");
    // The first chick is made from within another animator's event, the second, further down, from
    // `OnDestroy` at the end of a frame. Both must stand at 1 and not at the built 0.
    dialog.Does = [&](const std::string&) { egg.Hatch(); };
    Play(AnimatorController("dialog").State("Open", Slide("open", 1, 5).At(0.1f, "Opened")));
    Frames(2);
    EXPECT_EQ(egg.Placed, 1);
    egg.Object().Destroy();
    Frames();
    EXPECT_EQ(Scenes::All<Animator>().back()->Object().Child(0).LocalPosition().X, 1);
}

TEST_F(AnimatorTest, WithoutClipsItStandsStill) {
    // No controller has been given to it, so each call has to do nothing. Here `Play` doesn't
    // throw for an unknown state, as it does with a controller.
    animator.SetTrigger("Open");
    animator.Play("Open");
    animator.Rebind();
    animator.Advance(1);
    animator.ReplaceClip("open", nullptr);
    Frames(2);
    EXPECT_EQ(animator.CurrentState(), "");
    EXPECT_EQ(animator.ClipLength("open"), 0);
    EXPECT_FALSE(animator.HasParameter("Open"));
}

TEST_F(AnimatorTest, FadesTurnTheShortWay) {
    SceneObject& panel = *animator.Object().FindChild("panel");
    panel.SetLocalRotation(Quat::AboutZ(-10));
    Play(AnimatorController("nod").State("Rest").State(
        "Nod", Clip("nod", 1, true).Turn("panel", {{0, 30}, {1, 30}})));
    Frames();
    animator.CrossFade("Nod", 0.2f);
    Frames(2);
    // From -10 to 30 the middle is 10. Blending the angles as 350 and 30 would turn it through
    // 190.
    EXPECT_NEAR(panel.LocalRotation().Euler().Z, 10, 0.1f);
}

TEST_F(AnimatorTest, TheClipThatIsLeftGoesOnWhileItFades) {
    Play(AnimatorController("step")
             .State("Walk", Slide("walk", 0, 10, 1))
             .State("Stand", Clip("stand", 1, true).MoveX("panel", {{0, 100}, {1, 100}})));
    Frames(5);
    const float before = X();
    animator.CrossFade("Stand", 0.4f);
    Frames(3);
    EXPECT_GT(before, 3);
    // The old clip moves on by 2 in the 0.2 s in which the fade gets halfway: from 4 to 6, and
    // with 100 that makes 53. Had it stopped, 52 would come out, outside the tolerance.
    EXPECT_NEAR(X(), (before + 2 + 100) / 2, 0.6f);
}

TEST_F(AnimatorTest, TellsWhichEventsNoClipCalls) {
    Template::Register("whole", [](SceneObject&) {}); // the later one counts
    Template::Register("whole", [](SceneObject& root) {
        root.Add<Dialog>();
        root.AddChild<Animator>("visuals").Use(
            AnimatorController("c").State("Open", Clip("open", 1).At(1, "Opened").At(1, "Closed")));
    });
    Template::Register("half", [](SceneObject& root) {
        root.Add<Dialog>();
        root.AddChild<Animator>("visuals").Use(
            AnimatorController("c").State("Open", Clip("open", 1).At(1, "Opened")));
        // This animator calls "Closed", but on the `Dialog` nearest above it, so the one on the
        // root still lacks it.
        root.AddChild<Dialog>("nearer").Object().AddChild<Animator>("visuals").Use(
            AnimatorController("d").State("Open", Clip("open", 1).At(1, "Opened").At(1, "Closed")));
    });
    Template::Register("film", [](SceneObject& root) {
        root.Add<Dialog>();
        // Signals of a timeline count as calls just as events of clips do, so "film" lacks
        // nothing.
        root.Add<PlayableDirector>().Use(Timeline(1).Signal(0.5f, "Opened").Signal(1, "Closed"));
    });
    std::vector<std::string> missing = MissingClipEvents();
    EXPECT_TRUE(Template::Find("whole")->Copy(nullptr).Get<Dialog>());
    EXPECT_EQ(Join(missing, ", "), "half: (anonymous namespace)::Dialog on 'half': Closed");
}
