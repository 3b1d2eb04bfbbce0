/*
 * Measures what one engine frame costs with different things in the scene, and what two single
 * operations cost: making a tween, and copying a template. The frame benchmarks share one helper,
 * which opens the engine, has the scene filled by a callable, lets it settle and then times
 * nothing but the frames. The engine is reached through static calls, so a benchmark has to close
 * it before it returns: the library may run the same function several times to find its number of
 * iterations.
 */
#include "platform/Animator.h"
#include "platform/Engine.h"
#include "platform/Scenes.h"
#include "platform/Tween.h"

#include <benchmark/benchmark.h>

using namespace ORVO;

namespace {

class Idle : public Component {};

class Waits : public Component {
public:
    Routine Wait() {
        // Nothing here disables the component, so the routine goes on waiting for as long as
        // frames are measured.
        co_await Until([this] { return !Enabled(); });
    }
};

// A frame with what `fill` puts into the scene, once it has settled.
template<class Fill> void Frames(benchmark::State& state, Fill fill) {
    EngineOptions options;
    options.Headless = true;
    options.Pictures = false;
    Engine::Open(options);
    fill(int(state.range(0)));
    for (int i = 0; i < 10; ++i)
        Engine::Frame();
    for (auto _ : state)
        Engine::Frame();
    Engine::Close();
}

void FrameOfIdleComponents(benchmark::State& state) {
    Frames(state, [](int count) {
        for (int i = 0; i < count; ++i)
            Scenes::AddRoot<Idle>("idle");
    });
}
BENCHMARK(FrameOfIdleComponents)->Arg(0)->Arg(1000);

void FrameOfMovingObjects(benchmark::State& state) {
    Frames(state, [](int count) {
        for (int i = 0; i < count; ++i)
            MoveTo(Scenes::AddRoot("moving"), {1, 2, 3}, 1e6);
    });
}
BENCHMARK(FrameOfMovingObjects)->Arg(1000);

void FrameOfWaitingRoutines(benchmark::State& state) {
    Frames(state, [](int count) {
        for (int i = 0; i < count; ++i) {
            auto& waits = Scenes::AddRoot<Waits>("waits");
            waits.Start(waits.Wait());
        }
    });
}
BENCHMARK(FrameOfWaitingRoutines)->Arg(1000);

void FrameOfAnimators(benchmark::State& state) {
    Frames(state, [&](int count) {
        bool playing = state.range(1);
        auto controller = std::make_shared<AnimatorController>(AnimatorController("bench").State(
            "Breathe", Clip("breathe", 1, playing).Scale("body", {{0, 1}, {0.5f, 1.1f}, {1, 1}})));
        // The objects share one controller, so what grows with the count is animators, not clips.
        for (int i = 0; i < count; ++i) {
            SceneObject& object = Scenes::AddRoot("animated");
            object.AddChild("body");
            object.Add<Animator>().Use(controller);
        }
        // The clip's last key stands at 1, so running for 1.1 gets past it before the timing
        // begins.
        Engine::RunFor(1.1);
    });
}
BENCHMARK(FrameOfAnimators)->ArgNames({"", "playing"})->Args({1000, false})->Args({1000, true});

void MakingATween(benchmark::State& state) {
    Engine::Open({.Headless = true, .Pictures = false});
    SceneObject& object = Scenes::AddRoot("object");
    for (auto _ : state)
        MoveTo(object, {1, 2, 3}, 1).Kill();
    Engine::Close();
}
BENCHMARK(MakingATween);

// A block of the board: a few parts, pictures left out.
void CopyingATemplate(benchmark::State& state) {
    Engine::Open({.Headless = true, .Pictures = false});
    Template block("block", [](SceneObject& root) {
        root.Add<Idle>();
        SceneObject& visuals = root.AddChild("visuals");
        visuals.AddChild<Idle>("picture");
        visuals.AddChild<Idle>("shadow");
    });
    for (auto _ : state) {
        for (int i = 0; i < 100; ++i)
            block.Copy(nullptr).Destroy();
        // Timed along with the copies, so an item stands for one copy, its destruction and a
        // hundredth of a frame.
        Engine::Frame();
    }
    state.SetItemsProcessed(state.iterations() * 100);
    Engine::Close();
}
BENCHMARK(CopyingATemplate);

}
