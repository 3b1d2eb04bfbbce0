/*
 * Builds small graphs of steps that note down what is done to them, and checks the order in which
 * a director takes them through starting, finishing, skipping, failing and cancelling. The fixture
 * makes steps by letter inside the director's current animation, and the steps write into one
 * shared log. A test links the graph, sets how its steps are to end, starts the director, lets
 * frames pass and compares what Taken hands over. The letters belong to one animation: whoever
 * puts in another must mind the pointers kept from the last.
 */
#include "story/cutscene/TaskAnimationDirector.h"
#include "tests/platform/EngineTest.h"

#include <map>

using namespace ORVO;

namespace {

// A step that writes down what happens to it: "a" started, "a." finished, "a-" skipped, "a!" cancelled.
class Step : public Task {
public:
    std::string Name;
    std::string* Log = nullptr;
    std::function<void()> Then;
    int Updates = -1; // until it is done; -1: when somebody outside says so
    bool AtOnce = false, Needed = false, Fails = false, FailsLater = false;

    bool OnStart() override {
        *Log += Name + " ";
        if (Fails)
            throw Error("no such thing");
        return AtOnce;
    }
    bool OnUpdate() override {
        if (FailsLater)
            throw Error("it has gone");
        // The first check leaves -1 untouched, so such a step can wait through a second playing
        // too. The count goes down before the comparison: 1 is done at the first update, 3 at the
        // third.
        return Updates >= 0 && --Updates <= 0;
    }
    void OnFinish() override {
        *Log += Name + ". ";
        if (Then)
            Then();
    }
    void OnSkip() override { *Log += Name + "- "; }
    void OnCancel() override { *Log += Name + "! "; }
    bool CanSkip() const override { return !Needed; }
};

class TaskTest : public EngineTest {
protected:
    TaskTest() { director.Animation = std::make_shared<TaskAnimation>(); }

    // "a>b a>c": b and c follow a. Names of several letters are read letter by letter.
    void Link(const std::string& ways) {
        // Four characters make one link with its blank, so in "a>b a>c" i is 0 and then 4. Adding
        // to i instead of subtracting from the size keeps a very short text from wrapping round.
        for (std::size_t i = 0; i + 2 < ways.size(); i += 4)
            At(ways[i]).AddChild(At(ways[i + 2]));
    }
    Step& At(char name) {
        Step*& step = steps[name];
        if (!step) {
            step = &director.Animation->Add<Step>();
            step->Name = name;
            step->Log = &log;
        }
        return *step;
    }
    std::string Taken() { return std::exchange(log, ""); }

    TaskAnimationDirector& director = Scenes::AddRoot<TaskAnimationDirector>("Director");
    std::map<char, Step*> steps;
    std::string log;
};

}

TEST_F(TaskTest, AStepBeginsWhenAllBeforeItAreDone) {
    Link("a>b a>c b>d c>d");
    At('a').AtOnce = true;
    At('b').Updates = 1;
    At('c').Updates = 3;
    At('d').AtOnce = true;
    director.StartAnimation();
    EXPECT_EQ(Taken(), "a a. b c ");
    Frames(); // asks nobody
    EXPECT_EQ(Taken(), "");
    Frames();
    EXPECT_EQ(Taken(), "b. ");
    Frames(2);
    EXPECT_EQ(Taken(), "c. d d. ");
    EXPECT_FALSE(director.IsPlaying());
}

TEST_F(TaskTest, AScenePlaysAgainFromItsBeginning) {
    Link("a>b");
    At('a').AtOnce = true;
    for (int i = 0; i < 2; ++i) {
        director.StartAnimation();
        Frames(5);
        EXPECT_TRUE(director.IsPlaying());
        At('b').FinishTask();
        At('b').FinishTask(); // a second tap
        Frames();
        EXPECT_FALSE(director.IsPlaying());
        EXPECT_EQ(Taken(), "a a. b b. ");
    }
}

TEST_F(TaskTest, TheLastStepMayBeginAnotherScene) {
    // Shares ownership of the first animation, so the step whose Then is running outlives its
    // replacement in the director.
    const std::shared_ptr<TaskAnimation> first = director.Animation;
    At('a').Updates = 1;
    At('a').Then = [&] {
        director.Animation = std::make_shared<TaskAnimation>();
        At('b');
        director.StartAnimation();
    };
    director.StartAnimation();
    Frames(5);
    EXPECT_EQ(Taken(), "a a. b ");
    EXPECT_TRUE(director.IsPlaying()) << "it has only begun";
}

TEST_F(TaskTest, WhatFailsCountsAsDone) {
    ExpectedErrors = 2;
    Link("a>b b>c");
    At('a').Fails = At('b').FailsLater = true;
    director.StartAnimation();
    EXPECT_EQ(Taken(), "a a. b ");
    Frames(3);
    EXPECT_EQ(Taken(), "b. c ");
}

TEST_F(TaskTest, SkippingStopsAtWhatMustNotBeMissed) {
    struct Case {
        const char* ways;
        const char* needed;
        const char* happens;
    };
    for (const Case& c : {
             Case{"a>b b>c c>d", "", "a a- b- c- d- "},
             Case{"a>b b>c c>d", "c", "a a- b- c "},
             Case{"a>b a>c b>d c>d", "d", "a a- b- c- d "},
             Case{"a>b a>c c>d", "b", "a a- b c "}, // what is ready beside it begins as usual
             Case{"a>c a>b c>d b>e", "d", "a a- c- b- d e "},
             Case{"a>b", "a", "a "},
         }) {
        // These pointers lead into the last case's animation, which the next line gives up.
        steps.clear();
        director.Animation = std::make_shared<TaskAnimation>();
        Link(c.ways);
        for (const char* name = c.needed; *name; ++name)
            At(*name).Needed = true;
        director.StartAnimation();
        director.Skip();
        // A skipped step that was still to come shows just its "-", since it was not started
        // first. In the fourth case b must be seen, so it starts, and c starts beside it instead
        // of being skipped.
        EXPECT_EQ(Taken(), c.happens) << c.ways;
        Frames(2);
        EXPECT_EQ(director.IsPlaying(), *c.needed != 0) << c.ways;
    }
}

TEST_F(TaskTest, ManyWaysThroughAGraphAreWalkedOnce) {
    // Forty forks and joins in a row: a million million ways.
    Task* last = &director.Animation->Add<Step>();
    std::vector<Step*> all = {static_cast<Step*>(last)};
    for (int i = 0; i < 40; ++i) {
        Step &left = director.Animation->Add<Step>(), &right = director.Animation->Add<Step>();
        Step& join = director.Animation->Add<Step>();
        last->AddChild(left).AddChild(join);
        last->AddChild(right).AddChild(join);
        last = &join;
        all.insert(all.end(), {&left, &right, &join});
    }
    for (Step* step : all) {
        // These steps don't come from At, and OnStart writes through Log without asking whether it
        // is set.
        step->Log = &log;
        step->AtOnce = true;
    }
    // It has no count either, so it stays under way and is the one active task after 120 others.
    all.back()->AtOnce = false;
    director.StartAnimation();
    Frames(3);
    std::vector<Task*> active;
    director.Animation->RootTask->GetActiveTasks(active);
    EXPECT_EQ(active, std::vector<Task*>{last});
    director.Skip();
    Frames();
    EXPECT_FALSE(director.IsPlaying());
}

TEST_F(TaskTest, CancellingEndsOnlyWhatIsUnderWay) {
    Link("a>b a>c b>d");
    At('a').AtOnce = true;
    director.StartAnimation();
    // Throws away a's start and end, so the log below holds just what Cancel did.
    Taken();
    director.Cancel();
    EXPECT_EQ(Taken(), "b! c! ");
    EXPECT_FALSE(director.IsPlaying());
    Frames(3);
    EXPECT_EQ(Taken(), "");
}

TEST_F(TaskTest, AnEmptySceneEndsAtOnce) {
    director.StartAnimation();
    Frames();
    EXPECT_FALSE(director.IsPlaying());
}
