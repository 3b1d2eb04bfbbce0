/*
 * Follows coroutines that run on a component through their waits, nesting, errors and early ends.
 * Teller's routines write into Said whatever they get to, and the tests move the frames on and
 * read it with Heard, which also empties it, so each expectation covers only what came since the
 * last one. The routines with something to clean up hold a guard of Counter, whose count shows
 * whether their locals were destroyed.
 */
#include "tests/platform/EngineTest.h"

#include "base/Text.h"
#include "platform/Busy.h"
#include "platform/Signal.h"
#include "platform/Tween.h"

using namespace ORVO;

namespace {

class Teller : public Component {
public:
    std::vector<std::string> Said;
    BusyCounter Counter{"board"};
    bool Door = false;

    std::string Heard() { return Join(std::exchange(Said, {}), " "); }

    Routine Wait() {
        // The guard lives in the routine's own frame, so it is given back both when the body runs
        // to its end and when the routine is stopped or fails halfway.
        auto busy = Counter.Take("wait");
        Said.push_back("now");
        co_await NextFrame();
        Said.push_back("frame");
        co_await Seconds(0.1);
        Said.push_back("time");
        co_await Until([this] { return Door; });
        Said.push_back("door");
        co_await Until([this] { return Door; });
        co_await EndOfFrame();
        Said.push_back("end");
    }

    // Takes the text by value, so that the routine owns it across the wait.
    Routine Inner(std::string text) {
        auto busy = Counter.Take("inner");
        Said.push_back(text + "…");
        co_await Seconds(0.05);
        Said.push_back(text);
    }
    Routine Outer() {
        co_await Inner("a long text that stands on the heap: one");
        co_await Inner("two");
        Said.push_back("done");
    }

    Routine WaitsReally(double seconds) {
        co_await RealSeconds(seconds);
        Said.push_back("really");
    }
    Routine WaitsForWhatFails() {
        auto busy = Counter.Take("fails");
        co_await Until([this] { return Door ? throw Error("nobody knows") : false; });
        Said.push_back("never");
    }

    Routine Fails(int depth) {
        auto busy = Counter.Take("fails");
        if (depth)
            co_await Fails(depth - 1);
        else {
            co_await NextFrame();
            throw Error("nothing there");
        }
        Said.push_back("never");
    }
    Routine Copes() {
        std::string error;
        try {
            co_await Fails(1);
        } catch (const Error& caught) {
            // Copies the text, since the caught error is gone after this block.
            error = caught.what();
        }
        Said.push_back(error);
    }

    Routine SwitchesItselfOff() {
        co_await NextFrame();
        Object().SetActive(false);
        Said.push_back("still here");
        // Being switched off ends the routine only at its next wait: the line before is still
        // said, but Inner doesn't even get to its first word.
        co_await Inner("never");
        Said.push_back("never");
    }
};

class RoutineTest : public EngineTest {
protected:
    Teller& teller = Scenes::AddRoot<Teller>("teller");
};

}

TEST_F(RoutineTest, GoesOnWhenItsWaitIsOver) {
    RoutineHandle handle = teller.Start(teller.Wait());
    EXPECT_EQ(teller.Heard(), "now");
    EXPECT_TRUE(teller.Counter.Busy());
    Frames();
    EXPECT_EQ(teller.Heard(), "frame");
    // At 60 frames a second 0.1 seconds are six frames: five pass in silence, the sixth speaks.
    Frames(5);
    EXPECT_EQ(teller.Heard(), "");
    Frames();
    EXPECT_EQ(teller.Heard(), "time");
    Frames(3);
    teller.Door = true;
    EXPECT_TRUE(handle.Running());
    // One frame brings both words: the second Until already holds and costs no frame, and the end
    // of the frame is that of the same one.
    Frames();
    EXPECT_EQ(teller.Heard(), "door end");
    EXPECT_FALSE(handle.Running());
    EXPECT_FALSE(teller.Counter.Busy());
}

TEST_F(RoutineTest, RealSecondsPassAsFastAsOnTheWall) {
    Time::SetScale(5);
    for (int round = 0; round < 2; ++round) { // it counts from when the wait begins
        teller.Start(teller.WaitsReally(0.2));
        After(teller, 0.5, [&] { teller.Said.push_back("game"); });
        // At scale 5 these 0.15 real seconds are 0.75 in the game: past the 0.5 of After, but
        // short of the 0.2 real ones.
        Engine::RunFor(0.15);
        EXPECT_EQ(teller.Heard(), "game") << round;
        Engine::RunFor(0.1);
        EXPECT_EQ(teller.Heard(), "really") << round;
    }
}

TEST_F(RoutineTest, AwaitsAnotherOneInPlace) {
    teller.Start(teller.Outer());
    EXPECT_EQ(teller.Heard(), "a long text that stands on the heap: one…");
    Engine::RunFor(0.05);
    EXPECT_EQ(teller.Heard(), "a long text that stands on the heap: one two…");
    Engine::RunFor(0.05);
    EXPECT_EQ(teller.Heard(), "two done");
    EXPECT_EQ(teller.Counter.Count(), 0);
}

TEST_F(RoutineTest, AnErrorEndsThoseThatWaitForIt) {
    // One from Fails(3), none from Copes, which catches its own, and one from each round of the
    // loop.
    ExpectedErrors = 3;
    RoutineHandle handle = teller.Start(teller.Fails(3));
    // Depths 3, 2, 1 and 0 hold a guard each, since an awaited routine runs at once up to its
    // first wait.
    EXPECT_EQ(teller.Counter.Count(), 4);
    Frames();
    EXPECT_FALSE(handle.Running());
    EXPECT_EQ(teller.Counter.Count(), 0);
    teller.Start(teller.Copes());
    Frames();
    EXPECT_EQ(teller.Heard(), "nothing there");
    for (bool atOnce : {false, true}) {
        teller.Door = atOnce;
        handle = teller.Start(teller.WaitsForWhatFails());
        Frames();
        EXPECT_EQ(handle.Running(), !atOnce);
        teller.Door = true;
        Frames();
        EXPECT_FALSE(handle.Running());
        EXPECT_EQ(teller.Counter.Count(), 0);
    }
}

TEST_F(RoutineTest, EndsSilentlyWithItsObject) {
    struct Case {
        const char* Name;
        std::function<void(Teller&, RoutineHandle)> End;
        int Frames; // until it has ended
    };
    for (const Case& c : {
             Case{"switched off", [](Teller&t, RoutineHandle) { t.Object().SetActive(false); }, 0},
             Case{"stopped", [](Teller&, RoutineHandle handle) { handle.Stop(); }, 0},
             Case{"destroyed", [](Teller&t, RoutineHandle) { t.Object().Destroy(); }, 1},
             Case{"taken off its object", [](Teller&t, RoutineHandle) { t.Object().Remove(t); }, 1},
         }) {
        RoutineHandle neighbour = teller.Start(teller.WaitsReally(1000));
        Teller& other = Scenes::AddRoot<Teller>("other");
        RoutineHandle handle = other.Start(other.Outer());
        // Disabling the component alone doesn't end its routines; that takes one of the ways in
        // the table.
        other.SetEnabled(false);
        EXPECT_TRUE(handle.Running()) << c.Name;
        c.End(other, handle);
        Frames(c.Frames);
        EXPECT_FALSE(handle.Running()) << c.Name;
        EXPECT_TRUE(neighbour.Running()) << c.Name;
        neighbour.Stop();
        // Only where the end comes at once does `other` still exist; after the other two the
        // reference must not be touched. Switching the object on again must not revive the
        // routine.
        if (!c.Frames) {
            EXPECT_EQ(other.Counter.Count(), 0) << c.Name;
            other.Heard();
            other.Object().SetActive(true);
            Frames(10);
            EXPECT_EQ(other.Heard(), "") << c.Name;
        }
    }
    teller.Start(teller.SwitchesItselfOff());
    Frames(5);
    EXPECT_EQ(teller.Heard(), "still here");
    EXPECT_FALSE(teller.Start(teller.Wait()).Running()) << "nothing starts on an inactive object";
    EXPECT_EQ(teller.Heard(), "");
}

TEST_F(RoutineTest, RunsInItsPlaceInTheFrame) {
    class Phases : public Component {
    public:
        std::vector<std::string> Said;
        Routine Runs() {
            for (int i = 0; i < 2; ++i) {
                co_await NextFrame();
                Said.push_back("routine");
            }
        }
        void OnStart() override { Said.push_back("start"); }
        void OnUpdate() override {
            Said.push_back("update");
            Post(*this, [this] { Said.push_back("answer"); });
        }
        void OnLateUpdate() override { Said.push_back("late"); }
    };
    auto& phases = Scenes::AddRoot<Phases>("phases");
    phases.Start(phases.Runs());
    After(phases, 0, [&] { phases.Said.push_back("timed"); });
    Frames(2);
    // An answer posted in an update comes at the beginning of the next frame, before its update.
    // The second frame's answer is missing because no third frame follows.
    EXPECT_EQ(Join(phases.Said, " "), "start update routine timed late answer update routine late");
}
