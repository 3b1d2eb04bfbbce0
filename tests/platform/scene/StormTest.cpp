/*
 * Runs a seeded storm of random operations on components and checks that their hooks still come in
 * order. Act picks a living Actor and Do carries out one operation on it; many of these can
 * trigger hooks, routines or callbacks that lead back to Act, so changes nest inside changes. The
 * hooks check the flags of their own Actor before they act on others. The counters are static and
 * run on through all seeds, so the test compares them, the log and the locks once the engine is
 * closed.
 */
#include "tests/platform/EngineTest.h"

#include "base/Random.h"
#include "platform/Animator.h"
#include "platform/Busy.h"
#include "platform/Signal.h"
#include "platform/Tween.h"

using namespace ORVO;

namespace {

// Many objects that do things to each other from inside their hooks, routines, tweens and clips, as a
// busy level does. Whatever happens, each must see its own hooks in their order.
class Actor : public Component {
public:
    // The draws in this class all go through it, so one more or one fewer anywhere changes
    // everything that follows in the same seed.
    static inline SharedRandom Chance{1};
    static inline std::vector<Ref<Actor>> All;
    static inline int Created = 0, Destroyed = 0, Depth = 0, Calls = 0, Endless = 0;

    static int Draw(int below) { return Chance.Draw(0, below); }

    static Ref<Actor> Someone() {
        std::erase_if(All, [](const Ref<Actor>& actor) { return !actor; });
        return All.empty() ? nullptr : All[Draw(int(All.size()))];
    }

    // Anything, to anybody.
    static void Act() {
        // Drawn before the depth is looked at, so a refused call uses up a draw too. Depths 0 to 3
        // pass, which allows four calls inside one another.
        Ref<Actor> actor = Someone();
        if (!actor || Depth > 3)
            return;
        ++Depth;
        ++Calls;
        Guarded("act", [&] { Do(*actor); });
        --Depth;
    }

private:
    static void Do(Actor& actor) {
        SceneObject& object = actor.Object();
        double time = Draw(20) * 0.013;
        Vec3 place = {float(Draw(9)), float(Draw(9)), float(Draw(9))};
        // Each copy of the callback carries a hold on the target's lock, so one that is still kept
        // after the end shows up in AllHolders.
        auto act = [counted = actor.lock.Take("callback")] { Act(); };
        Ref<Actor> other = Someone();
        switch (Draw(26)) {
        case 0:
        case 1:
        case 2:
            // Someone has just cleared out dead entries, so this counts living Actors. The limit
            // is soft: at 99 a tree still adds two.
            if (All.size() < 100)
                object.AddChild<Actor>("made");
            break;
        case 3:
            if (All.size() < 100) {
                Building building;
                SceneObject& made = object.AddChild("tree");
                made.AddChild<Actor>("a");
                made.Add<Actor>();
                made.SetActive(Draw(3));
                Act();
            }
            break;
        case 4: object.SetActive(Draw(2)); break;
        case 5:
        case 6:
        case 7: object.SetActive(true); break;
        case 8:
            if (!object.ChildCount() || !Draw(4))
                object.Destroy(Draw(2) * time);
            break;
        case 9:
            if (object.Get<Actor>() != &actor) // clips call the first one
                object.Remove(actor);
            break;
        case 10: actor.SetEnabled(Draw(2)); break;
        case 11:
            // Hanging an object under something below it would close a loop, so such a pair is
            // passed over.
            if (other && !other->Object().IsBelow(object))
                object.SetParent(Draw(4) ? &other->Object() : nullptr, Draw(2));
            break;
        case 12: object.SetIndex(Draw(5)); break;
        case 13:
        case 14: actor.routine = actor.Start(actor.Live(Draw(3))); break;
        case 15: actor.routine.Stop(); break;
        case 16: actor.tween = MoveTo(object, place, time).Then(actor, act); break;
        case 17: actor.tween = JumpTo(object, place, 1, 2, time).Then(other ? *other : actor, act); break;
        case 18: {
            Sequence sequence(actor);
            sequence.Append(ScaleTo(object, 2, time)).Call(act).Join(MoveYTo(object, 3, time));
            if (other)
                sequence.Append(
                    Sequence(*other).Pause(time).Call(act).Append(MoveXTo(other->Object(), 1, time)));
            // Endless goes up only when the draw gives 0, and every twentieth of those repeats:
            // about one sequence in a hundred, as these do not end by themselves.
            if (!Draw(5) && ++Endless % 20 == 0)
                sequence.Repeat();
            actor.tween = sequence;
            break;
        }
        case 19: Draw(2) ? actor.tween.Kill() : actor.tween.Complete(); break;
        case 20: Draw(2) ? KillTweens(object) : CompleteTweens(object); break;
        case 21: After(actor, time, act); break;
        case 22: Post(actor, act); break;
        case 23: actor.heard.Add(other ? *other : actor, act); break;
        case 24: actor.heard(); break;
        case 25:
            if (auto animator = object.Get<Animator>())
                animator->SetTrigger("Go");
            else
                object.Add<Animator>().Use(Controller());
            break;
        }
    }

    static const std::shared_ptr<const AnimatorController>& Controller() {
        static auto controller = std::make_shared<const AnimatorController>(
            AnimatorController("storm")
                .Trigger("Go")
                .State("Rest")
                .State("Go", Clip("go", 0.1f).Turn("", {{0, 0}, {0.1f, 90}}).At(0.05f, "Act").At(0.1f, "Act"))
                .OnAny("Go", "Go")
                .AtEnd("Go", "Rest"));
        return controller;
    }

    Routine Live(int depth) {
        // Lives in the coroutine's frame, so the hold lasts until that frame is destroyed, whether
        // the routine ends, throws or is stopped.
        auto guard = lock.Take("routine");
        for (int i = 0; i < 3; ++i) {
            Act();
            // Kind 4 at depth 0 waits for nothing, so the next round follows at once.
            int kind = Draw(5);
            if (kind == 0)
                co_await NextFrame();
            else if (kind == 1)
                co_await Seconds(Draw(5) * 0.02);
            else if (kind == 2)
                co_await Until([this] { return enabled; });
            else if (kind == 3)
                co_await EndOfFrame();
            else if (depth)
                co_await Live(depth - 1);
            if (!Draw(40))
                throw Error("storm");
        }
    }

    void Check(bool holds, const char* what) { EXPECT_TRUE(holds) << what << " of " << Object().Name; }

    // The flag is set before Act, because Act may pick this very Actor and cause its next hook
    // before this one returns.
    void OnCreate() override {
        Check(!created, "OnCreate");
        created = true;
        ++Created;
        All.push_back(*this);
        Act();
    }
    void OnEnable() override {
        Check(created && !enabled && Object().IsActiveInScene(), "OnEnable");
        enabled = true;
        Act();
    }
    void OnStart() override {
        Check(enabled && !started, "OnStart");
        started = true;
        Act();
    }
    void OnUpdate() override {
        Check(enabled && started && Object().IsActiveInScene(), "OnUpdate");
        if (!Draw(5))
            Act();
    }
    void OnLateUpdate() override {
        Check(enabled && started, "OnLateUpdate");
        if (!Draw(50))
            Act();
    }
    void OnDisable() override {
        Check(enabled, "OnDisable");
        enabled = false;
        Act();
    }
    // An Actor that was enabled must have had its OnDisable first, which is what sets enabled back
    // to false.
    void OnDestroy() override {
        Check(created && !enabled, "OnDestroy");
        created = false;
        ++Destroyed;
        if (!Draw(3))
            Act();
    }
    void ListClipEvents(ClipEvents& events) override {
        events.Knows("Act", [] { Act(); });
    }

    bool created = false, enabled = false, started = false;
    RoutineHandle routine;
    Tween tween;
    Signal<> heard;
    BusyCounter lock{"actor"};
};

}

TEST_F(EngineTest, ManyObjectsDoThingsToEachOther) {
    Scenes::Register("storm", [] {
        for (int i = 0; i < 30; ++i)
            Scenes::AddRoot<Actor>("root");
    });
    Log::Write("calm");
    int errors = Log::Errors();
    for (int seed = 1; seed <= 30; ++seed) {
        Actor::Chance.Reseed(seed);
        for (int frame = 0; frame < 60; ++frame) {
            if (frame % 25 == 0)
                Scenes::Load("storm");
            Engine::Frame();
            ASSERT_FALSE(HasFailure()) << "seed " << seed << ", frame " << frame;
        }
    }
    // Must come before the comparisons below: it ends what still lives, and only then can Created
    // equal Destroyed and the locks be free.
    Engine::Close();
    std::vector<std::string> lines = Log::Recent();
    while (!lines.empty() && lines.back() != "calm") {
        std::string line = std::move(lines.back());
        lines.pop_back();
        EXPECT_TRUE(line.ends_with("storm") || line.ends_with("just being destroyed")) << line;
    }
    // The number of errors depends on the draws, so it is taken as found; the loop above has
    // judged their text.
    ExpectedErrors = Log::Errors() - errors;
    EXPECT_GT(Actor::Calls, 10000);
    EXPECT_EQ(Actor::Created, Actor::Destroyed);
    EXPECT_EQ(BusyCounter::AllHolders(), std::vector<std::string>());
}
