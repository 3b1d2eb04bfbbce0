/*
 * Runs the engine in steps of known length, mostly a tenth of a second, and checks where tweens,
 * sequences, delayed calls and routines stand after them. The fixture gives each test two objects:
 * thing, which is moved, and owner, whose callbacks write down words. A test makes its entries,
 * lets frames pass and then compares positions and words. As Heard empties the list, a comparison
 * sees only what was said since the last one. The expected numbers follow from the frame length,
 * so they change with the frame rate.
 */
#include "tests/platform/EngineTest.h"

#include "base/Text.h"
#include "platform/Audio.h"
#include "platform/Controls.h"
#include "platform/Interface.h"
#include "platform/Label.h"
#include "platform/Tween.h"
#include "tests/KeptText.h"

using namespace ORVO;

namespace {

class Owner : public Component {
public:
    std::vector<std::string> Said;
    // Keeps the bare pointer, so the text must outlive the callback, as the literals passed here
    // do.
    std::function<void()> Says(const char* text) {
        return [this, text] { Said.push_back(text); };
    }
    std::string Heard() { return Join(std::exchange(Said, {}), " "); }
    Routine Waits(double seconds) {
        co_await Seconds(seconds);
        Said.push_back("waited " + Fixed(Object().LocalPosition().X, 2));
    }
    Routine CountsFrames() {
        for (int frame = 1;; ++frame) {
            co_await EndOfFrame();
            Said.push_back(ToText(frame));
        }
    }
};

class TimedListTest : public EngineTest {
protected:
    // One frame is 0.1 s, so each call of Frames() takes a tween of 0.4 s a quarter of its time
    // further.
    TimedListTest() { Engine::SetTargetFrameRate(10); }
    Owner& owner = Scenes::AddRoot<Owner>("owner");
    SceneObject& thing = Scenes::AddRoot("thing");
    float X() const { return thing.LocalPosition().X; }
};

}

TEST_F(TimedListTest, ATweenCountsFromTheNextFrameAndEndsExactly) {
    Tween tween = MoveXTo(thing, 3, 0.3).With(Ease::Linear);
    thing.SetLocalPosition({1.5f, 7}); // the start value is read when it begins
    std::vector<float> seen;
    for (int i = 0; i < 4; ++i) {
        Frames();
        seen.push_back(X());
    }
    // The way from 1.5 to 3 takes three frames of 0.5 each; the third lands exactly on 3, and the
    // fourth changes nothing.
    EXPECT_NEAR(seen[0], 2, 1e-5f);
    EXPECT_NEAR(seen[1], 2.5f, 1e-5f);
    EXPECT_EQ(seen[2], 3);
    EXPECT_FALSE(tween.Running());
    EXPECT_EQ(thing.LocalPosition().Y, 7);

    MoveXTo(thing, 5, -0.1);
    Frames();
    EXPECT_EQ(X(), 5) << "a negative duration counts as its absolute value";
}

// Of two that move the same the younger goes on; these have nothing to do with each other.
TEST_F(TimedListTest, WhatMovesSomethingElseGoesOn) {
    Image& image = thing.Add<Image>();
    Label& label = thing.Add<Label>();
    // Each pair differs in one thing only: the target of the fade, the name of the material value,
    // or the property of the object.
    FadeTo(image, 0.5f, 0.2);
    FadeTo(label, 0.25f, 0.2);
    MaterialTo(image, "one", 3, 0.2);
    MaterialTo(image, "two", 4, 0.2);
    ScaleTo(thing, 2, 0.2);
    MoveXTo(thing, 5, 0.2);
    Frames(3);
    EXPECT_EQ(image.Tint.A, 0.5f);
    EXPECT_EQ(label.Tint.A, 0.25f);
    EXPECT_EQ(image.MaterialValue("one"), 3);
    EXPECT_EQ(image.MaterialValue("two"), 4);
    EXPECT_EQ(thing.LocalScale().X, 2);
    EXPECT_EQ(X(), 5);
}

TEST_F(TimedListTest, AWholeSwarmArrives) {
    std::vector<SceneObject*> swarm;
    for (int i = 0; i < 300; ++i) {
        swarm.push_back(&thing.AddChild("firefly"));
        MoveLocalTo(*swarm.back(), {5, 0}, 0.2);
    }
    Frames(3);
    EXPECT_EQ(std::count_if(swarm.begin(), swarm.end(),
                            [](const SceneObject* firefly) { return firefly->LocalPosition().X == 5; }),
              300);
}

TEST_F(TimedListTest, WhatMovesIsHalfWayAfterHalfItsTime) {
    UiRect& rect = Scenes::AddRoot<UiRect>("sheet").Centre({}, {100, 100});
    Image& image = rect.Object().Add<Image>();
    image.Fill = 0;
    CanvasGroup& group = rect.Object().Add<CanvasGroup>();
    AudioSource& source = rect.Object().Add<AudioSource>();
    ScrollView& view = Scenes::AddRoot<UiRect>("list").Centre({}, {100, 100}).Object().Add<ScrollView>();
    view.Horizontal = true;
    view.Content = view.Object().AddChild<UiRect>("content").Centre({}, {300, 300});
    view.SetPosition({0, 0});
    // The parent stands away from the origin, so a MoveLocalTo that mixed in world positions would
    // miss {5, 10}.
    thing.SetPosition({50, 70});
    SceneObject& below = thing.AddChild("below");
    struct Case {
        const char* Name;
        Tween Moves;
        std::function<Vec2()> Read;
        Vec2 HalfWay;
    };
    auto anchored = [&] { return rect.AnchoredPosition(); };
    // The tweens are made with the table and run together. Both anchor cases read the same point,
    // so {5, 10} is right for them only if X and Y move side by side.
    const Case cases[] = {
        {"below", MoveLocalTo(below, {10, 20}, 0.4), [&] { return below.LocalPosition().XY(); }, {5, 10}},
        {"x", AnchorXTo(rect, 10, 0.4), anchored, {5, 10}},
        {"y", AnchorYTo(rect, 20, 0.4), anchored, {5, 10}},
        {"size", SizeTo(rect, {200, 300}, 0.4), [&] { return rect.Size(); }, {150, 200}},
        {"tint",
         FadeTo(image, 0.5f, 0.4),
         [&] {
             return Vec2{image.Tint.A, 0};
         },
         {0.75f, 0}},
        {"group",
         FadeTo(group, 0.5f, 0.4),
         [&] {
             return Vec2{group.Alpha, 0};
         },
         {0.75f, 0}},
        {"fill",
         FillTo(image, 0.5f, 0.4),
         [&] {
             return Vec2{image.Fill, 0};
         },
         {0.25f, 0}},
        {"volume",
         VolumeTo(source, 0, 0.4),
         [&] {
             return Vec2{source.Volume, 0};
         },
         {0.5f, 0}},
        {"list", ScrollTo(view, {1, 0.5f}, 0.4), [&] { return view.Position(); }, {0.5f, 0.25f}},
    };
    // The entries are const, so With is called on a copy, which speaks for the same tween. Linear
    // makes half the time half the way.
    for (const Case& c : cases)
        Tween(c.Moves).With(Ease::Linear);
    Frames(2);
    for (const Case& c : cases)
        EXPECT_LT(Distance(c.Read(), c.HalfWay), 0.001f) << c.Name;
}

TEST_F(TimedListTest, EntriesRunInTheOrderInWhichTheyWereMade) {
    MoveXTo(thing, 1, 0.25).With(Ease::Linear).Then(owner, owner.Says("moved"));
    owner.Object().SetLocalPosition({});
    MoveXTo(owner.Object(), 1, 0.25);
    owner.Start(owner.Waits(0.25));
    After(owner, 0.25, owner.Says("called"));
    // 0.25 s ends between the second and the third frame, so everything falls due in the same step
    // and the words show the order of making.
    Frames(2);
    EXPECT_EQ(owner.Heard(), "");
    Frames();
    EXPECT_EQ(owner.Heard(), "moved waited 1.00 called")
        << "a tween made before a wait is finished when it is over";
}

TEST_F(TimedListTest, ASequencePlaysItsPartsAndCarriesTimeOver) {
    Sequence sequence(owner);
    sequence.Append(MoveXTo(thing, 1, 0.15).With(Ease::Linear))
        .Call([&] {
            owner.Said.push_back("at " + ToText(X()));
            thing.SetLocalPosition({10, 0});
        })
        .Append(MoveXTo(thing, 20, 0.1).With(Ease::Linear))
        .Pause(0.1)
        .InsertCall(0.05, owner.Says("early"))
        .Then(owner, owner.Says("end"));
    // 0.15 for the first move, 0.1 for the second and 0.1 for the pause. The inserted call lies at
    // 0.05 and adds nothing.
    EXPECT_NEAR(sequence.Length(), 0.35, 1e-9);
    Frames();
    EXPECT_EQ(owner.Heard(), "early");
    // This step goes from 0.1 to 0.2. The first move ends at 0.15, the call puts thing at 10, and
    // the 0.05 left over is half of the way from 10 to 20.
    Frames();
    EXPECT_EQ(owner.Heard(), "at 1");
    EXPECT_NEAR(X(), 15, 1e-4f)
        << "the time left over goes into the next part, which starts from what it finds";
    Frames();
    EXPECT_EQ(X(), 20);
    Frames();
    EXPECT_EQ(owner.Heard(), "end");

    // Everything in one step, and nothing in the call that makes it.
    Sequence(owner)
        .Append(MoveXTo(thing, 1, 0))
        .Call(owner.Says("a"))
        .Append(Sequence(owner).Call(owner.Says("b")).Append(MoveXTo(thing, 2, 0)))
        .Call(owner.Says("c"));
    EXPECT_EQ(owner.Heard(), "");
    Frames();
    EXPECT_EQ(owner.Heard(), "a b c");
    EXPECT_EQ(X(), 2);
}

TEST_F(TimedListTest, WhatJoinsBeginsWithTheLastPart) {
    // The joined tween of 0.5 must start where the last part starts, at 0.2, which gives 0.7.
    // Starting after a last part of 0.1 would give 0.8.
    auto lengthAfter = [&](const std::function<void(Sequence&)>& addPart) {
        Sequence sequence(owner);
        sequence.Pause(0.2);
        addPart(sequence);
        return sequence.Join(MoveXTo(thing, 1, 0.5)).Length();
    };
    EXPECT_NEAR(lengthAfter([&](Sequence& sequence) { sequence.Append(ScaleTo(thing, 2, 0.1)); }), 0.7, 1e-9);
    EXPECT_NEAR(lengthAfter([](Sequence& sequence) { sequence.Pause(0.1); }), 0.7, 1e-9);
    EXPECT_NEAR(lengthAfter([](Sequence& sequence) { sequence.Call([] {}); }), 0.7, 1e-9);
}

TEST_F(TimedListTest, SumsOfPartsDoNotCostAFrame) {
    // Ten times 0.1 and sixty times 1/60 both mean one second, but such sums are not exact in
    // floating point. The call must still come in frame 60, neither one earlier nor one later.
    Engine::SetTargetFrameRate(60);
    Sequence sequence(owner);
    for (int i = 0; i < 10; ++i)
        sequence.Pause(0.1);
    sequence.Call(owner.Says("second"));
    Frames(59);
    EXPECT_EQ(owner.Heard(), "");
    Frames();
    EXPECT_EQ(owner.Heard(), "second");
}

TEST_F(TimedListTest, TheYoungerTweenWritesThePropertyAndTheOlderKeepsItsCallbacks) {
    MoveTo(thing, {10, 10}, 1).With(Ease::Linear).Then(owner, owner.Says("older"));
    ScaleTo(thing, 2, 1); // has no say in it
    Frames();
    // From here the older tween writes only Y, which stands at 3 after three of its ten frames,
    // while this one takes X to -5.
    MoveXTo(thing, -5, 0.2).Then(owner, owner.Says("younger"));
    Frames(2);
    EXPECT_EQ(X(), -5);
    EXPECT_NEAR(thing.LocalPosition().Y, 3, 1e-4f) << "each axis is a property of its own";
    EXPECT_EQ(owner.Heard(), "younger");
    Frames(7);
    EXPECT_EQ(owner.Heard(), "older");
    EXPECT_EQ(X(), -5) << "the older one is cut off until it ends";
    EXPECT_EQ(thing.LocalPosition().Y, 10);

    // An older sequence whose part begins later does not take it back.
    Sequence(owner).Pause(0.1).Append(MoveXTo(thing, 100, 0.1));
    // The part above runs from 0.1 to 0.2, well inside these 0.5 s. What counts is which was made
    // later, not which begins to move later.
    MoveXTo(thing, 0, 0.5);
    Frames(5);
    EXPECT_EQ(X(), 0);
}

TEST_F(TimedListTest, GoesOnWithoutItsObjectsAndDropsCallbacksOfDeadOwners) {
    auto& other = Scenes::AddRoot<Owner>("other");
    auto held = std::make_shared<int>();
    Sequence(owner).Append(MoveXTo(thing, 1, 0.2)).Call(owner.Says("counted down"));
    After(other, 0.3, [held] {});
    MoveXTo(other.Object(), 1, 0.2).Then(owner, owner.Says("done at once"));
    Sequence(other).Pause(0.2).Call([held] {});
    // Switching the object off does not halt its tween, so X still grows in the next frame.
    thing.SetActive(false);
    Frames();
    EXPECT_GT(X(), 0);
    thing.Destroy();
    other.Object().Destroy();
    // One holder is the test itself, the others are the two callbacks that belong to other.
    // Destroy does not release them on the spot; that takes until the frames below.
    EXPECT_EQ(held.use_count(), 3);
    Frames(2);
    EXPECT_EQ(held.use_count(), 1) << "what a callback holds is released when it is dropped";
    EXPECT_EQ(owner.Heard(), "counted down done at once");
}

TEST_F(TimedListTest, ASequenceTakesItsPartsWithIt) {
    auto held = std::make_shared<int>();
    for (const char* end : {"at its end", "killed", "completed"}) {
        Sequence inner(owner);
        inner.Append(ValueTo(owner, 0, 1, 0.2, [held](float) {}));
        Sequence outer(owner);
        outer.Append(MoveXTo(thing, 100, 0.2)).Join(inner).Call([held] {});
        Frames();
        // Held by the test, by the tween inside inner and by the call at the end of outer. All
        // three ways of ending must release the last two.
        EXPECT_EQ(held.use_count(), 3) << end;
        // Compared as a string, because two char pointers would be compared by address.
        if (end == std::string("killed"))
            outer.Kill();
        else if (end == std::string("completed"))
            outer.Complete();
        else
            Frames(2);
        EXPECT_EQ(held.use_count(), 1) << end;
        // Shows that the move to 100 no longer writes X, however the sequence ended.
        MoveXTo(thing, 5, 0.1);
        Frames();
        EXPECT_EQ(X(), 5) << end;
    }
}

TEST_F(TimedListTest, KillLeavesAndCompleteFinishes) {
    Tween killed = MoveXTo(thing, 1, 1).With(Ease::Linear).Then(owner, owner.Says("killed"));
    Frames(5);
    killed.Kill();
    EXPECT_NEAR(X(), 0.5f, 1e-4f);
    EXPECT_FALSE(killed.Running());

    // Completed before its first frame, it still plays everything at once: the move, the call, and
    // the pause without waiting. The callback of Then comes last, when Running is already false.
    Tween completed = Sequence(owner).Append(MoveXTo(thing, 2, 1)).Call(owner.Says("a")).Pause(3);
    completed.Then(owner, [&] { owner.Said.push_back(completed.Running() ? "runs" : "ended"); });
    completed.Complete();
    EXPECT_EQ(X(), 2);
    // The killed tween above is not heard here, so Kill drops its callback.
    EXPECT_EQ(owner.Heard(), "a ended");

    // Everything that runs on one object: also a part of a sequence that moves others.
    ScaleTo(thing, 3, 1).Then(owner, owner.Says("scaled"));
    Sequence both(owner);
    both.Append(MoveXTo(thing, 9, 1).Then(owner, owner.Says("moved")))
        .Join(MoveXTo(owner.Object(), 9, 0.2))
        .Call(owner.Says("both"));
    // Ends the scaling and the one part that moves thing. The sequence around that part goes on,
    // and its word "both" comes only after a full second, in the frames further down.
    CompleteTweens(thing);
    EXPECT_EQ(thing.LocalScale(), Vec3(3, 3, 3));
    EXPECT_EQ(X(), 9);
    EXPECT_EQ(owner.Heard(), "scaled moved");
    MoveXTo(thing, 0, 0.1).Then(owner, owner.Says("killed"));
    Sequence(owner)
        .Append(MoveXTo(thing, 0, 0.1).Then(owner, owner.Says("killed part")))
        .Append(MoveXTo(owner.Object(), 5, 0.1).Then(owner, owner.Says("the other goes on")));
    ValueTo(thing, 0, 1, 0.1, [](float) { FAIL(); });
    // A tween that belongs to a component of thing must go with KillTweens just as one that
    // belongs to the object itself.
    ValueTo(thing.Add<Label>(), 0, 1, 0.1, [](float) { FAIL(); });
    KillTweens(thing);
    Frames(10);
    EXPECT_EQ(X(), 9);
    EXPECT_EQ(owner.Heard(), "the other goes on both");
    // The scaling ends after one frame while this move still runs. That must not hand X back to it
    // once the younger move to 4 is over.
    MoveXTo(thing, 90, 1);
    ScaleTo(thing, 1, 0.1);
    Frames(3); // only the younger one has ended
    MoveXTo(thing, 4, 0.1);
    Frames(4);
    EXPECT_EQ(X(), 4) << "the older one is still cut off by others";
    KillTweens(thing);
}

TEST_F(TimedListTest, CallbacksMayEndWhatTheyBelongTo) {
    Sequence sequence(owner);
    sequence.Call([&] { sequence.Kill(); }).Call(owner.Says("never"));
    Tween value;
    // The text is read after the tween has killed itself, so the running callback must not be
    // destroyed by Kill. The 100 that is heard is its length.
    value = ValueTo(owner, 0, 1, 1, [&, text = std::string(100, 'x')](float) {
        value.Kill();
        owner.Said.push_back(ToText(int(text.size())));
    });
    Sequence inner(owner);
    Sequence outer(owner);
    // The inner call completes the sequence that contains it. What is left of both still runs once
    // and in order, so "inner" comes before "outer".
    inner.Call([&] { outer.Complete(); }).Call(owner.Says("inner"));
    outer.Append(inner).Call(owner.Says("outer"));
    Frames(3);
    EXPECT_EQ(owner.Heard(), "100 inner outer");
    // Completes the tween from inside its own callback, which calls this again with the end value.
    // After the first frame that gives 25, then 100, and the Complete inside the second call must
    // not lead to a third.
    auto complete = [&](float now) {
        owner.Said.push_back(ToText(int(now)));
        value.Complete();
    };
    value = ValueTo(owner, 0, 100, 0.4, complete).With(Ease::Linear).Then(owner, owner.Says("completed"));
    Frames(5);
    EXPECT_EQ(owner.Heard(), "25 100 completed") << "the end value comes once";
    Sequence(owner).Append(value = ValueTo(owner, 0, 100, 0.4, complete)).Call(owner.Says("after it"));
    Frames(5);
    EXPECT_EQ(owner.Heard(), "0 100 after it");
    Sequence part(owner);
    // The part ends itself before its pause of 1 s, so it no longer runs after a single frame, yet
    // the sequence around it must still reach its own call.
    part.Call([&] { part.Complete(); }).Pause(1);
    Sequence(owner).Append(part).Call(owner.Says("after it"));
    Frames();
    EXPECT_FALSE(part.Running());
    Frames(9);
    EXPECT_EQ(owner.Heard(), "after it");
    ExpectedErrors = 1;
    // The error of a callback is counted and does not stop the sequence, so the next call is still
    // heard.
    Sequence(owner).Call([] { throw Error("fails"); }).Call(owner.Says("goes on"));
    Frames();
    EXPECT_EQ(owner.Heard(), "goes on");
}

TEST_F(TimedListTest, WhatRepeatsCanBeCompleted) {
    // Both tweens exist before the first round, and the second, being younger, has X. Five frames
    // before and five after the first Complete are five legs of 0.2 s, so it stands at its far
    // end, 5, when X is read.
    for (const Tween& tween : {MoveXTo(thing, 5, 0.2).Repeat(), MoveXTo(thing, 5, 0.2).BackAndForth()}) {
        Tween(tween).Then(owner, owner.Says("done"));
        Frames(5);
        Tween(tween).Complete();
        EXPECT_FALSE(tween.Running());
        Frames(5);
        EXPECT_EQ(X(), 5);
    }
}

TEST_F(TimedListTest, RepeatsWithoutEnd) {
    Sequence steps(owner);
    steps.Append(MoveXTo(thing, 1, 0.1))
        .Call(owner.Says("tick"))
        .Append(MoveXTo(thing, 5, 0.1).With(Ease::Linear))
        .Repeat();
    Tween pulse = ScaleTo(thing, 2, 0.2).With(Ease::Linear).BackAndForth();
    std::string scales, places;
    for (int i = 0; i < 7; ++i) {
        Frames();
        scales += ToText(std::round(thing.LocalScale().X * 10)) + " ";
        places += ToText(X()) + " ";
    }
    EXPECT_EQ(scales, "15 20 15 10 15 20 15 ");
    // A round takes two frames. The step that ends it at 5 already begins the next one, which puts
    // X back to 0, so 5 is not seen at a frame's end.
    EXPECT_EQ(places, "1 0 1 0 1 0 1 ") << "each round starts from the values of the first";
    EXPECT_EQ(owner.Heard(), "tick tick tick tick");
    EXPECT_TRUE(pulse.Running());
    EXPECT_TRUE(steps.Running());
}

TEST_F(TimedListTest, WhatWasSaidLastAboutTheWayCounts) {
    // Flat at 0, so a tween that follows this curve stays at its start.
    const Curve stays = {{{0, 0}, {1, 0}}};
    MoveXTo(thing, 4, 0.4).With(stays).With(Ease::Linear);
    MoveXTo(owner.Object(), 4, 0.4).With(Ease::Linear).With(stays);
    Frames(2);
    EXPECT_NEAR(X(), 2, 1e-4f);
    EXPECT_EQ(owner.Object().LocalPosition().X, 0);
}

TEST_F(TimedListTest, ACurveLeadsThroughTheWholeSequence) {
    Sequence sequence(owner);
    sequence.Append(MoveXTo(thing, 1, 0.5).With(Ease::Linear))
        .Call(owner.Says("half way"))
        .Append(MoveXTo(thing, 3, 0.5).With(Ease::Linear))
        .With(Ease::InQuad);
    Frames(5);
    // InQuad turns half of the time into a quarter of the sequence: 0.25 s, which is half of the
    // first part. The call at 0.5 s is therefore still to come.
    EXPECT_NEAR(X(), 0.5f, 1e-4f);
    EXPECT_EQ(owner.Heard(), "");
    EXPECT_THROW(sequence.Call([] {}), Error) << "it is under way";
    Frames(3);
    // 0.8 squared is 0.64. That is 0.14 s into the second part, or 0.28 of its way from 1 to 3.
    EXPECT_NEAR(X(), 1 + 2 * 0.28f, 1e-4f);
    EXPECT_EQ(owner.Heard(), "half way");
    Frames(2);
    EXPECT_EQ(X(), 3);

    Sequence(owner)
        .Append(MoveXTo(thing, 4, 0.2).With(Ease::Linear))
        .Append(MoveXTo(thing, 6, 0.2).With(Ease::Linear))
        .BackAndForth();
    std::string places;
    for (int i = 0; i < 9; ++i) {
        Frames();
        places += Fixed(X(), 1) + " ";
    }
    // On the way back the parts run in reverse order, each between its own ends: 6 to 4 in two
    // frames, then 4 to 3 in two.
    EXPECT_EQ(places, "3.5 4.0 5.0 6.0 5.0 4.0 3.5 3.0 3.5 ");
}

TEST_F(TimedListTest, JumpsHopOverTheStraightWayAndPunchesComeBack) {
    thing.SetPosition({0, 0, 3});
    JumpTo(thing, {4, 0, 3}, 2, 2, 0.4).With(Ease::Linear);
    // One frame is a quarter of the jump, the top of the first of two hops: X at 1 and Y at the
    // full height of 2. After the second frame it touches down between them.
    Frames();
    EXPECT_LT(Distance(thing.Position(), Vec3(1, 2, 3)), 1e-4f);
    Frames();
    EXPECT_LT(Distance(thing.Position(), Vec3(2, 0, 3)), 1e-4f);
    Frames(2);
    EXPECT_EQ(thing.Position(), Vec3(4, 0, 3));

    thing.SetLocalScale(0.7f);
    PunchScale(thing, {0.5f, 0, 0}, 1, 5, 0.5f);
    // Both begin on the far side of what is expected, so the first frame already replaces them.
    float most = 0, least = 1;
    for (int i = 0; i < 10; ++i) {
        Frames();
        most = std::max(most, thing.LocalScale().X);
        least = std::min(least, thing.LocalScale().X);
    }
    // The bounds are 1.15 and 0.525 around a scale of 0.7, and at the end the old scale must be
    // back exactly.
    EXPECT_NEAR(most, 0.7f + 0.45f, 0.01f);
    EXPECT_NEAR(least, 0.7f - 0.5f * 0.35f, 0.01f) << "half as far to the other side";
    EXPECT_EQ(thing.LocalScale(), Vec3(0.7f, 0.7f, 0.7f));
}

TEST_F(TimedListTest, AnglesTakeTheWayThatIsMeant) {
    struct Case {
        float From, To, Half;
    };
    // The half way angle tells which way was taken: from 0 to 270 it is 135, the long way, and
    // from 350 to 10 it is 0, the short one.
    for (Case c :
         {Case{0, -10, 355}, Case{-10, 0, 355}, Case{0, 360, 180}, Case{350, 10, 0}, Case{170, -170, 180},
          Case{-170, 170, 180}, Case{0, 270, 135}, Case{0, 180, 90}, Case{0, -180, 270}}) {
        thing.SetLocalRotation(Quat::AboutZ(c.From));
        RotateTo(thing, {0, 0, c.To}, 0.2).With(Ease::Linear);
        Frames();
        // The remainder by 360 makes angles equal that differ by a full turn, so -5 passes for
        // 355.
        EXPECT_LT(std::abs(std::remainder(thing.LocalRotation().Euler().Z - c.Half, 360.0f)), 0.01f)
            << c.From << " to " << c.To;
        Frames();
    }
    thing.SetLocalRotation(Quat::AboutZ(170));
    // Given as a rotation, the target is reached over the 20 degrees through 180.
    TurnTo(thing, Quat::AboutZ(-170), 0.2).With(Ease::Linear);
    Frames();
    EXPECT_NEAR(thing.LocalRotation().Euler().Z, 180, 0.01f);
}

TEST_F(TimedListTest, ASceneTakesItsEntriesWithIt) {
    Scenes::Register("next", [] {});
    auto& music = Scenes::AddRoot<Owner>("music");
    Scenes::Persist(music.Object());
    SceneObject& doors = music.Object().AddChild("doors");
    After(owner, 0.3, [] { FAIL(); });
    After(music, 0.3, music.Says("persistent"));
    music.Start(music.Waits(0.5));
    MoveXTo(doors, 1, 0.3);
    MoveXTo(thing, 1, 0.3).Then(music, music.Says("target gone"));
    // Belongs to owner, which goes with the old scene, although the doors that it moves stay.
    Sequence endless(owner);
    endless.Append(MoveYTo(doors, 5, 0.1)).Repeat();
    Scenes::Load("next");
    Frames();
    EXPECT_FALSE(endless.Running());
    Frames(5);
    // The tween of thing was made after the delayed call of the same length but is heard first: it
    // ends when its target goes, not after 0.3 s.
    EXPECT_EQ(music.Heard(), "target gone persistent waited 0.00");
    EXPECT_EQ(doors.LocalPosition().X, 1);
}

TEST_F(TimedListTest, ALongHaltIsNotMadeUpFor) {
    Engine::SetTargetFrameRate(1);
    const double before = Time::Game();
    Frames();
    // The frame lasts a whole second, but game time moves on by no more than 0.1.
    EXPECT_NEAR(Time::Game() - before, 0.1, 1e-6);
    Time::SetScale(0); // nobody can stop it altogether
    // Even with a scale of 0 game time still moves, here by 0.01.
    Frames();
    EXPECT_NEAR(Time::Game() - before, 0.11, 1e-6);
}

TEST_F(TimedListTest, FastTimeRunsSeveralStepsForOnePicture) {
    Time::SetScale(4);
    After(owner, 0.1, owner.Says("a"));
    After(owner, 0.35, owner.Says("b"));
    owner.Start(owner.CountsFrames());
    double before = Time::Game();
    Frames();
    EXPECT_NEAR(Time::Game() - before, 0.4, 1e-6);
    EXPECT_NEAR(Time::Frame(), 0.1, 1e-6);
    EXPECT_NEAR(Time::UnscaledFrame(), 0.025, 1e-6);
    // Four steps of 0.1 make up the one frame, and each has its own end of frame. The call after
    // 0.35 falls due in the fourth step, before that step's number is said.
    EXPECT_EQ(owner.Heard(), "a 1 2 3 b 4");
}

// Where each of them is after every tenth of its way.
TEST_F(TimedListTest, EachKindOfTweenGoesItsOwnWay) {
    struct Case {
        std::string Name;
        std::function<void()> Begin;
        std::function<float()> Read;
    };
    auto x = [this] { return X(); };
    auto y = [this] { return thing.LocalPosition().Y; };
    auto turn = [this] { return thing.LocalRotation().Euler().Z; };
    std::vector<Case> cases;
    // The casts need the values from Linear to OutBounce to be without gaps. The number is
    // captured by value, because Begin runs only after this loop is over.
    for (int ease = int(Ease::Linear); ease <= int(Ease::OutBounce); ++ease)
        cases.push_back({"ease " + ToText(ease), [=, this] { MoveXTo(thing, 100, 1).With(Ease(ease)); }, x});
    cases.insert(
        cases.end(),
        {{"three hops",
          [&] {
              JumpTo(thing, {0, 30}, 20, 3, 1).With(Ease::Linear);
          },
          y},
         {"punched",
          [&] {
              PunchPosition(thing, {10, 0}, 1, 4, 0.5f);
          },
          x},
         {"turned",
          [&] {
              RotateTo(thing, {0, 0, 270}, 1).With(Ease::Linear);
          },
          turn},
         {"turned the short way", [&] { TurnTo(thing, Quat::AboutZ(270), 1).With(Ease::Linear); }, turn},
         {"counted",
          [&] { ValueTo(thing, 0, 100, 1, [&](float x) { thing.SetLocalPosition(Vec3(x, 0, 0)); }); }, x},
         {"there and back", [&] { MoveXTo(thing, 100, 0.4).With(Ease::Linear).BackAndForth(); }, x},
         {"a sequence never goes back",
          [&] {
              Sequence(owner)
                  .Append(MoveXTo(thing, 100, 0.5).With(Ease::Linear))
                  .Append(MoveXTo(thing, 200, 0.5).With(Ease::Linear))
                  .With(Ease::OutBounce);
          },
          x},
         {"a sequence again and again",
          [&] {
              Sequence(owner)
                  .Append(MoveXTo(thing, 10, 0.15).With(Ease::Linear))
                  .Append(MoveXTo(thing, 0, 0.1).With(Ease::Linear))
                  .Call(owner.Says("round"))
                  .Repeat();
          },
          x}});
    std::string text;
    for (const Case& c : cases) {
        // Position and rotation are all that the cases change, so setting these back lets each
        // start from the same place. A case that changes something else needs its reset here.
        thing.SetLocalPosition({});
        thing.SetLocalRotation({});
        c.Begin();
        text += c.Name + ":";
        for (int i = 0; i < 10; ++i) {
            Frames();
            text += " " + Fixed(c.Read(), 1);
        }
        text += "\n";
        // The repeating tweens do not end by themselves and would still write in the next case.
        KillTweens(thing);
        owner.Object().SetActive(true);
    }
    // Only the last case says anything, so this line holds one word for each round that it
    // finished.
    text += owner.Heard() + "\n";
    // Names, order and the rounding to one decimal are all part of the text, so changing any of
    // them changes what is compared.
    CompareWithKept("kept", text);
}
