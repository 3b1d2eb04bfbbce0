/*
 * Exercises separate parts of the engine: signals, posted answers, workers, busy guards, colours,
 * places, curves, chance, the log and interface tweens. Tests that need scenes or files build on
 * EngineTest and move time on themselves, frame by frame or with Engine::RunFor, so nothing
 * happens between two steps unless a worker thread does it. The two plain tests that draw numbers
 * set a seed first, so that a failure comes back in the next run.
 */
#include "tests/platform/EngineTest.h"

#include "base/Text.h"
#include "platform/Animator.h"
#include "platform/Audio.h"
#include "platform/Busy.h"
#include "platform/Controls.h"
#include "platform/Curve.h"
#include "platform/EngineRandom.h"
#include "platform/Files.h"
#include "platform/Workers.h"
#include "platform/services/ServiceCalls.h"

// Of the address checks; missing in a build without them.
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*)(const volatile void*, std::size_t),
                                                         void (*)(const volatile void*))
    __attribute__((weak));

using namespace ORVO;

namespace {

class Diarist : public Component {
public:
    std::vector<int> Heard;
    void Hear(int value) { Heard.push_back(value); }
};

}

TEST_F(EngineTest, SignalsReachThoseWhoAreThere) {
    Signal<int> signal;
    auto& a = Scenes::AddRoot<Diarist>("a");
    auto& b = Scenes::AddRoot<Diarist>("b");
    signal.Add(a, &Diarist::Hear);
    signal.Add(a, &Diarist::Hear);
    // Changes the signal while it is being called: b, whose turn is still to come, must be
    // skipped, and the handler added here must wait for the next call. It captures `signal`
    // itself, so it changes that one even when called through a copy.
    signal.Add(a, [&](int) {
        signal.Remove(b);
        signal.Add(a, [&](int value) { a.Heard.push_back(value * 10); });
    });
    signal.Add(b, &Diarist::Hear);
    signal(1);
    EXPECT_EQ(a.Heard, std::vector{1})
        << "the same method counts once, and a new handler from the next time on";
    EXPECT_TRUE(b.Heard.empty()) << "a removed one is no longer called";

    ExpectedErrors = 1;
    Signal<int> failing;
    failing.Add(b, [](int) { throw Error("fails"); });
    failing.Add(b, &Diarist::Hear);
    failing(5);
    EXPECT_EQ(b.Heard, std::vector{5}) << "one that fails doesn't keep it from the next";

    // The copy holds a's Hear, the changing handler and the one that multiplies by ten, so 3 is
    // heard as 3 and 30. The 2 reaches nobody, since `signal` was cleared, and clearing it leaves
    // the copy alone.
    Signal<int> passedOn = signal;
    signal.Clear();
    signal(2);
    passedOn(3);
    EXPECT_EQ(a.Heard, (std::vector{1, 3, 30})) << "passed on with the handlers of that moment";
    a.Object().Destroy();
    Frames();
    EXPECT_TRUE(passedOn.Empty());
}

TEST_F(EngineTest, AnswersComeInALaterFrameFromAnyThread) {
    auto& a = Scenes::AddRoot<Diarist>("a");
    auto& gone = Scenes::AddRoot<Diarist>("gone");
    Ref<const Tracked> owner = a, other = gone;
    {
        Worker worker([owner, other, &a](const std::atomic<bool>&) {
            for (int i = 0; i < 3; ++i)
                Post(owner, [&a, i] {
                    a.Hear(i);
                    // Posted while answers are being handed out, so it waits for the next frame;
                    // otherwise the 9s would stand among the first answers.
                    Post(a, [&a] { a.Hear(9); });
                });
            Post(other, [&a] { a.Hear(100); });
        });
        while (worker.Running())
            std::this_thread::yield();
    }
    EXPECT_TRUE(a.Heard.empty());
    gone.Object().Destroy();
    Engine::Frame(); // its answers are handed out while `gone` is still there
    EXPECT_EQ(a.Heard, (std::vector{0, 1, 2, 100}));
    Engine::Frame();
    EXPECT_EQ(a.Heard, (std::vector{0, 1, 2, 100, 9, 9, 9}));
}

// Leaving the inner block destroys the worker, which has to raise `stop` and also wait for the
// thread: `stopped` is a plain bool and may be read only when the thread is over.
TEST(Workers, StopWhenTheyAreToldTo) {
    bool stopped = false;
    {
        Worker worker([&](const std::atomic<bool>& stop) {
            while (!stop)
                std::this_thread::yield();
            stopped = true;
        });
        EXPECT_TRUE(worker.Running());
    }
    EXPECT_TRUE(stopped);
}

TEST(BusyCounter, IsGivenBackOnceByWhoeverHoldsItLast) {
    // Stands outside the block to outlive `board`; the last Release then has to get along without
    // its counter.
    BusyCounter::Guard late;
    {
        BusyCounter board("board");
        {
            auto swap = board.Take("swap");
            // std::function copies what it holds, so a guard can be copied, but all copies stand
            // for one hold: the first call gives it back for each of them, the second changes
            // nothing.
            std::function<void()> callback = [swap]() mutable { swap.Release(); };
            late = board.Take("late");
            EXPECT_EQ(BusyCounter::AllHolders(), (std::vector<std::string>{"board: swap", "board: late"}));
            callback();
            callback();
            EXPECT_FALSE(swap.Held());
        }
        EXPECT_EQ(board.Count(), 1);
        late = board.Take("later");
        EXPECT_EQ(board.Holders(), std::vector<std::string>{"later"});
    }
    late.Release();
}

// Hue runs from 0 to 1 round the circle. Saturation sets how far the weakest channel lies below
// Value: at hue 0.5 and saturation 0.5 red is 1 * (1 - 0.5) = 0.5.
TEST(Colors, GoRoundFromRedToRed) {
    struct Case {
        float Hue, Saturation, Value;
        Color Seen;
    };
    for (const Case& c :
         {Case{0, 1, 1, {1, 0, 0}}, Case{1 / 6.0f, 1, 1, {1, 1, 0}}, Case{1 / 3.0f, 1, 0.5f, {0, 0.5f, 0}},
          Case{0.5f, 0.5f, 1, {0.5f, 1, 1}}, Case{2 / 3.0f, 1, 1, {0, 0, 1}}, Case{1, 1, 1, {1, 0, 0}},
          Case{0.7f, 0, 0.3f, {0.3f, 0.3f, 0.3f}}}) {
        const Color seen = Color::FromHsv(c.Hue, c.Saturation, c.Value);
        EXPECT_NEAR(seen.R, c.Seen.R, 1e-3f) << c.Hue;
        EXPECT_NEAR(seen.G, c.Seen.G, 1e-3f) << c.Hue;
        EXPECT_NEAR(seen.B, c.Seen.B, 1e-3f) << c.Hue;
    }
}

// Any place, turn and scale, also without depth or folded to a line.
TEST(Places, LeadThereAndBack) {
    using EngineRandom::Real;
    EngineRandom::Seed(4);
    for (int i = 0; i < 200; ++i) {
        auto part = [] { return EngineRandom::Below(6) ? Real(-3, 3) : 0; };
        const Vec3 at = {Real(-9, 9), Real(-9, 9), Real(-9, 9)}, scale = {part(), part(), part()};
        const Quat turn = Quat::Euler({Real(0, 360), Real(0, 360), Real(0, 360)}),
                   other = Quat::Euler({Real(0, 360), Real(0, 360), Real(0, 360)});
        const Matrix place = Matrix::Place(at, turn, scale);
        // On an axis with scale 0 all points fall together, so the inverse can't tell them apart;
        // only 0 is asked to come back there.
        const Vec3 inside = {scale.X == 0 ? 0 : Real(-2, 2), scale.Y == 0 ? 0 : Real(-2, 2),
                             scale.Z == 0 ? 0 : Real(-2, 2)};
        EXPECT_LT(Distance(place.Inverse().Point(place.Point(inside)), inside), 0.01f) << i;
        EXPECT_LT(Distance(place.Point(inside), at + turn * (inside * scale)), 1e-4f) << i;
        const Vec3 way = {1, 2, 3};
        EXPECT_LT(Distance((turn * other) * way, turn * (other * way)), 1e-4f) << i;
        EXPECT_LT(Distance(Quat::Euler(turn.Euler()) * way, turn * way), 0.01f) << i;
        for (auto blend : {Slerp, Nlerp}) { // half of the way lies as far from both ends
            const Quat half = blend(turn, other, 0.5f);
            // Takes the absolute value since a quaternion and its negative are the same turn; 1
            // means equal. The ends are then at most 90 degrees apart as four-dimensional vectors,
            // and half of the shorter way at most 45 from each, which gives at least 0.707. The
            // long way round would give 0.707 or less.
            auto apart = [](Quat a, Quat b) {
                return std::abs(a.X * b.X + a.Y * b.Y + a.Z * b.Z + a.W * b.W);
            };
            EXPECT_NEAR(apart(half, turn), apart(half, other), 0.001f) << i;
            EXPECT_GT(apart(half, turn), 0.7f) << i;
            EXPECT_GT(apart(blend(turn, other, 1.7f), other), 0.999f) << i << ": never beyond the end";
        }
        if (const Vec3 forward = (turn * Vec3(0, 0, 1)); std::abs(forward.Y) < 0.99f)
            EXPECT_LT(Distance(Quat::LookingAlong(forward) * Vec3(0, 0, 1), forward), 0.001f) << i;
    }
}

TEST(Curve, RunsSmoothlyThroughItsKeys) {
    // The middle keys share the highest value. With plain averaged slopes, 5 at the second key and
    // -3 at the third, the curve would bulge above 10 between them.
    Curve curve = Curve::Through({{0, 0}, {1, 10}, {2, 10}, {3, 4}});
    for (float time = 0; time < 3; time += 0.05f) {
        EXPECT_LE(curve.At(time), 10.0001f) << "never overshoots";
        EXPECT_GE(curve.At(time), 0);
    }
    EXPECT_EQ(curve.At(-1), 0);
    EXPECT_EQ(curve.At(5), 4);
    EXPECT_NEAR(Curve::Linear(2, 4).At(0.25f), 2.5f, 1e-6f);
    EXPECT_NEAR(Curve::EaseInOut().At(0.25f), 0.15625f, 1e-6f);
    EXPECT_EQ(Curve::Linear(), Curve(Curve::Linear()));
    EXPECT_NE(Curve::Linear(), Curve::EaseInOut());
}

// Quarter and Half tell the shapes apart: InQuad gives 0.25 * 0.25 = 0.0625, OutQuad 1 - 0.75 *
// 0.75 = 0.4375. OutBack and InOutBack swing past the end to about 1.1, while InBack swings below
// 0 at the beginning, so its highest value is still 1.
TEST(Curve, EasesBeginAndEndWhereTheyShould) {
    struct Case {
        Ease Kind;
        float Quarter, Half; // of the way, at these times
        float Most;          // how far it goes
    };
    for (const Case& c : {
             Case{Ease::Linear, 0.25f, 0.5f, 1},
             Case{Ease::InSine, 0.0761f, 0.2929f, 1},
             Case{Ease::OutSine, 0.3827f, 0.7071f, 1},
             Case{Ease::InOutSine, 0.1464f, 0.5f, 1},
             Case{Ease::InQuad, 0.0625f, 0.25f, 1},
             Case{Ease::OutQuad, 0.4375f, 0.75f, 1},
             Case{Ease::InOutQuad, 0.125f, 0.5f, 1},
             Case{Ease::InCubic, 0.0156f, 0.125f, 1},
             Case{Ease::OutCubic, 0.5781f, 0.875f, 1},
             Case{Ease::InOutCubic, 0.0625f, 0.5f, 1},
             Case{Ease::InBack, -0.0641f, -0.0877f, 1},
             Case{Ease::OutBack, 0.8174f, 1.0877f, 1.1f},
             Case{Ease::InOutBack, -0.0997f, 0.5f, 1.1f},
             Case{Ease::OutBounce, 0.4727f, 0.7656f, 1},
         }) {
        float most = 0;
        for (float t = 0; t <= 1; t += 0.005f)
            most = std::max(most, Eased(c.Kind, t));
        EXPECT_NEAR(Eased(c.Kind, 0.25f), c.Quarter, 1e-3f) << int(c.Kind);
        EXPECT_NEAR(Eased(c.Kind, 0.5f), c.Half, 1e-3f) << int(c.Kind);
        EXPECT_NEAR(most, c.Most, 0.01f) << int(c.Kind);
        EXPECT_EQ(Eased(c.Kind, 0), 0);
        EXPECT_EQ(Eased(c.Kind, 1), 1);
    }
}

TEST(EngineRandom, ReachesAllThatItMay) {
    EngineRandom::Seed(5);
    std::vector<int> counts(6);
    for (int i = 0; i < 6000; ++i) {
        ++counts[EngineRandom::Below(6)];
        float real = EngineRandom::Real(-2, 3);
        EXPECT_TRUE(real >= -2 && real <= 3);
        EXPECT_LE(EngineRandom::InCircle().Length(), 1);
    }
    // With 6000 draws the standard deviation is about 29, so 150 leaves room for five of them.
    for (int count : counts)
        EXPECT_NEAR(count, 1000, 150);
    EXPECT_EQ(EngineRandom::Below(0), 0);
}

// At 60 frames a second, "busy" is due at frames 0, 60 and 120 and "moves: 0" at 0 and 60. "moves:
// 1" is a new text at frame 100 and goes out at once; its next turn, at 160, is never reached.
TEST_F(EngineTest, TheLogWritesARepeatedLineOnceASecond) {
    for (int i = 0; i < 150; ++i) {
        Log::Write("busy: board");
        Log::Write("moves: " + ToText(i / 100));
        Engine::Frame();
    }
    std::vector<std::string> written;
    // Drops the first word of a line. Without a space, npos + 1 wraps to 0 and the line stays
    // whole. The last line break leaves an empty piece, hence the ", " that ends the expected
    // text.
    for (const std::string& line : Split(Files::Read("log.txt"), '\n'))
        written.push_back(line.substr(std::min(line.size(), line.find(' ') + 1)));
    EXPECT_EQ(Join(written, ", "), "busy: board, moves: 0, busy: board, moves: 0, moves: 1, busy: board, ");
}

// Whoever asks for the log of a crash has often started the game again.
TEST_F(EngineTest, TheLogOfTheRunBeforeIsStillThere) {
    const EngineOptions options = Engine::Options();
    for (const char* run : {"first", "second", "third"}) {
        Log::Write(run);
        Engine::Close();
        Engine::Open(options);
        EXPECT_NE(Files::Read("log-before.txt").find(run), std::string::npos);
        EXPECT_FALSE(Files::Exists("log.txt"));
    }
}

TEST_F(EngineTest, TheLogKeepsOutsidersToTheirLineAndLoginsToThemselves) {
    // The line break and the escape character each become a space, so a foreign text can neither
    // begin a line of its own nor steer a terminal.
    Log::Write("a://b?x\nError: \x1b[2Jfake");
    ServiceCalls::Note("Analytics.login", Json::Object{{"facebook_id", "123456"}, {"version", "1"}});
    const std::string log = Files::Read("log.txt");
    EXPECT_NE(log.find("a://b?x Error:  [2Jfake\n"), std::string::npos) << log;
    EXPECT_EQ(log.find("123456"), std::string::npos) << log;
    EXPECT_EQ(ServiceCalls::Of("Analytics.login").at(0).At("facebook_id").AsText(), "123456");
}

TEST_F(EngineTest, ASettledFrameAllocatesNothing) {
    if (!__sanitizer_install_malloc_and_free_hooks)
        GTEST_SKIP() << "only the address checks count allocations";
    class Busy : public Component {
    public:
        int Frames = 0;
        Routine Waits() {
            co_await Until([this] { return !Enabled(); });
        }
        Routine Runs() {
            for (;;)
                co_await NextFrame();
        }
        void OnUpdate() override { ++Frames; }
        void OnLateUpdate() override { ++Frames; }
    };
    // Static because the hooks are plain function pointers that can't capture, and because they
    // stay installed when the test is over.
    static int allocations;
    static bool counts = false;
    __sanitizer_install_malloc_and_free_hooks(
        [](const volatile void*, std::size_t) { allocations += counts; }, [](const volatile void*) {});
    for (int i = 0; i < 50; ++i) {
        auto& busy = Scenes::AddRoot<Busy>("busy");
        SceneObject& object = busy.Object();
        object.AddChild<SpriteRenderer>("picture");
        busy.Start(busy.Waits());
        busy.Start(busy.Runs());
        MoveTo(object, {1, 2, 3}, 100);
        Sequence(busy).Append(ScaleTo(object, 2, 0.1)).Append(ScaleTo(object, 1, 0.1)).Repeat();
        object.Add<Animator>().Use(AnimatorController("a").State(
            "Breathe",
            Clip("breathe", 0.1f, true).Turn("picture", {{0, 0}, {0.1f, 9}}).Fade("picture", {{0, 1}})));
    }
    // Lets what is allocated only once, such as growing buffers, happen before the count. The 0.2
    // second sequences begin again within the counted frames too.
    Frames(30);
    allocations = 0;
    counts = true;
    Frames(30);
    counts = false;
    EXPECT_EQ(allocations, 0);
}

TEST_F(EngineTest, InterfaceTweensMoveWhatTheySay) {
    SceneObject& object = Scenes::AddRoot<Canvas>("canvas").Object().AddChild("picture");
    auto& image = object.Add<Image>();
    auto& group = object.Add<CanvasGroup>();
    auto& source = object.Add<AudioSource>();
    UiRect& rect = *object.Rect();
    image.Tint = {0.5f, 0.5f, 0.5f, 1};
    AnchorTo(rect, {30, 40}, 0.1);
    AnchorYTo(rect, 7, 0.1);
    SizeTo(rect, {300, 20}, 0.1);
    FadeTo(image, 0.25f, 0.1);
    FadeTo(group, 0.5f, 0.1);
    FillTo(image, 0.3f, 0.1);
    MaterialTo(image, "_FlashAmount", 1, 0.1);
    VolumeTo(source, 0.1f, 0.1);
    auto& list = object.AddChild<UiRect>("list").Centre({}, {100, 100}).Object().Add<ScrollView>();
    list.Content = list.Object().AddChild<UiRect>("content").Centre({}, {1000, 2000});
    ScrollTo(list, {0.5f, 0.25f}, 0.1);
    Engine::RunFor(0.15);
    EXPECT_LT(Distance(list.Position(), Vec2(0.5f, 0.25f)), 1e-4f);
    EXPECT_EQ(rect.AnchoredPosition(), (Vec2{30, 7})) << "the younger one writes y";
    EXPECT_EQ(rect.Size(), (Vec2{300, 20}));
    EXPECT_EQ(image.Tint, (Color{0.5f, 0.5f, 0.5f, 0.25f}));
    EXPECT_EQ(group.Alpha, 0.5f);
    EXPECT_EQ(image.Fill, 0.3f);
    EXPECT_EQ(image.MaterialValue("_FlashAmount"), 1);
    EXPECT_EQ(source.Volume, 0.1f);
    // This one would last twice as long as the younger tween to 50. That x is still 50 after both
    // times have passed shows that the older one doesn't take x back when the younger ends.
    MoveLocalXTo(object, 100, 0.1);
    AnchorXTo(rect, 50, 0.05);
    Engine::RunFor(0.15);
    EXPECT_EQ(rect.AnchoredPosition().X, 50) << "object and rectangle have one place";
}
