/*
 * Opens and closes the engine and turns passing time into steps of the game. Frame waits until it
 * is due, limits how much time counts, and splits fast game time into several steps. Each step
 * runs answers, input, scripts, motion and layout in a fixed order, and the last one also gives
 * sound and picture. Everything shares one state object, which Close puts back to its defaults.
 * Without a window the clock is virtual and PassTime moves it.
 */
#include "platform/Engine.h"

#include "base/Clock.h"
#include "base/Text.h"
#include "platform/EngineRandom.h"
#include "platform/Scenes.h"
#include "platform/Stages.h"
#include "platform/files/FolderLock.h"
#include "platform/scene/AnimatorPlan.h"
#include "platform/scene/Loop.h"
#include "platform/scene/Routines.h"
#include "platform/scene/SceneTree.h"
#include "platform/scene/TimedList.h"

#include <algorithm>
#include <cctype>
#include <chrono>
#include <cmath>
#include <filesystem>
#include <thread>

namespace ORVO {

namespace {

// In seconds: the most real time that a frame counts for, and the most game time that one step
// covers.
constexpr double LongestFrame = 0.1;

struct State {
    EngineOptions Options;
    bool Open = false;
    bool Quitting = false;
    bool InFrame = false;
    int TargetRate = 60;
    Engine::PictureQuality Quality;
    double Scale = 1;
    std::uint64_t FrameNumber = 0, PictureNumber = 0;
    double GameTime = 0;
    double FrameTime = 0;
    double UnscaledFrame = 0;
    double Opened = 0;              // in real time, like the next two
    double LastFrame = 0;           // when it began
    double Due = 0;                 // when the next one shall begin
    std::vector<std::string> Shots; // asked for in this frame
    int ShotCount = 0;
    double NextShot = 0;
    double NextOfStrip = 0;
} state;

// Waits until the next frame is due, and says how long the last one was.
double PassTime() {
    double length = 1.0 / state.TargetRate;
    if (state.Options.Headless) {
        // No waiting here: the clock jumps by exactly one frame, so a run goes as fast as it can
        // be computed.
        Clock::Advance(length);
        return length;
    }
    double wait = state.Due - Clock::SinceStart();
    if (wait > 0)
        std::this_thread::sleep_for(std::chrono::duration<double>(wait));
    // At 60 frames a second, a frame due at 1.000 that begins at 1.005 leaves the next one due at
    // 1.017. If it begins at 2.000, the next is due at 2.000, and the missed ones are left out.
    double now = Clock::SinceStart();
    // A frame that comes a little late doesn't move the later ones; a long halt is not made up for.
    state.Due = std::max(state.Due, now - length) + length;
    return now - std::exchange(state.LastFrame, now);
}

// Somebody has started the game again, and wants to see it.
void AnswerSecondStart() {
    if (FolderLock::IsCalled() && Stages::ShowWindow())
        FolderLock::AnswerCall();
}

// Nothing runs while the window is minimised, and no game time passes.
void WaitWhileMinimised() {
    if (!Stages::IsMinimised())
        return;
    SceneTree::Get().Pause(true);
    Stages::PauseSound(true);
    double nextCall = 0;
    // Quitting is tested too, since reading input may end the game while the window is still
    // minimised.
    while (Stages::IsMinimised() && !state.Quitting) {
        if (Clock::SinceStart() >= nextCall) {
            Engine::Waiting().Raise();
            nextCall = Clock::SinceStart() + 1;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        AnswerSecondStart();
        Guarded("input", Stages::ReadInput);
        Stages::EndInput();
    }
    Stages::PauseSound(false);
    SceneTree::Get().Pause(false);
    // Otherwise PassTime would count the whole halt as the length of the next frame.
    state.LastFrame = Clock::SinceStart();
}

void Draw() {
    if (state.GameTime >= state.NextShot && !Scenes::ActiveName().empty()) {
        state.NextShot = state.GameTime + 10;
        Engine::Shoot(Scenes::ActiveName());
    }
    // Taken out before drawing, so a shot asked for meanwhile goes to the next picture.
    std::vector<std::string> shots = std::exchange(state.Shots, {});
    // By the log's clock, however fast the game runs. Half a frame early is nearer than half a frame late.
    double now = Clock::SinceStart() - state.Opened;
    bool inStrip = now > state.NextOfStrip - 0.5 / state.TargetRate && now < state.Options.StripTo;
    // If NextOfStrip still equals StripFrom, no picture of the strip was taken. Setting StripTo to
    // 0 below makes this report come once.
    if (state.Options.StripTo > 0 && state.NextOfStrip == state.Options.StripFrom &&
        now >= state.Options.StripTo) {
        // A player who rests lets hours pass at once.
        Log::Error(Format(
            "Nothing was played between {0} and {1} s, so there is no strip: the game goes on at {2} s",
            Fixed(state.Options.StripFrom, 2), Fixed(state.Options.StripTo, 2), Fixed(now, 2)));
        state.Options.StripTo = 0;
    }
    if (state.Options.Headless && (!state.Options.Pictures || (shots.empty() && !inStrip)))
        return;
    Guarded("drawing", Stages::Draw);
    if (inStrip) {
        // Thirty pictures a second. After a gap the missed ones are not made up for: with the next
        // due at 2.0 and now at 3.0, it moves to 2.967.
        state.NextOfStrip = std::max(state.NextOfStrip + 1.0 / 30, now - 1.0 / 30);
        Guarded("strip", [now] { Stages::AddToStrip(state.Options.ShotsFolder, now); });
    }
    for (std::string& name : shots) {
        for (char& c : name)
            if (!std::isalnum(static_cast<unsigned char>(c)))
                c = '-';
        // Pads with zeros, so that the files sort in order: 7 becomes 1007 and then 007.
        std::string number = std::to_string(1000 + ++state.ShotCount).substr(1);
        Guarded("picture",
                [&] { Stages::SaveShot(state.Options.ShotsFolder + "/" + number + "-" + name + ".png"); });
    }
}

// One step of the game. When its time runs fast there are several to a picture.
void Step(double seconds, bool last) {
    SceneTree& tree = SceneTree::Get();
    ++state.FrameNumber;
    state.FrameTime = seconds;
    state.GameTime += seconds;

    // Answers and input come before the scripts, which therefore see both in the same step.
    Loop::HandOutAnswers();
    Guarded("input", Stages::ReadInput);
    tree.Start();
    tree.Update();
    RoutineRunner::Get().TakeTurn();
    TimedList::Get().Step(seconds);
    AnimatorStage::Get().Step(seconds);
    Loop::StepTimelines(seconds);
    Guarded("walking", [&] { Stages::Walk(float(seconds)); });

    tree.Start(); // what this frame has made begins before anybody sees it
    AnimatorStage::Get().ShowFirstPoses();
    tree.LateUpdate();
    Guarded("layout", Stages::PlaceInterface);
    // What was marked during the step still exists through LateUpdate and layout, and goes before
    // the picture is drawn.
    tree.DestroyMarked();
    tree.Start(); // and so does what was made on the way out
    AnimatorStage::Get().ShowFirstPoses();
    // Goes up in every step, drawn or not, but later than FrameNumber, so until here the two
    // differ by one.
    ++state.PictureNumber;
    if (last) {
        Guarded("sound", Stages::Sound);
        Draw();
    }
    Stages::EndInput();
    RoutineRunner::Get().EndOfFrame();
    // The scene changes at the very end, when nothing of this step is still to run. The new one
    // gets its shot at the next drawing instead of after the ten seconds.
    if (Loop::ChangeScene())
        state.NextShot = state.GameTime;
}

}

std::uint64_t Loop::FrameNumber() { return state.FrameNumber; }
std::uint64_t Loop::PictureNumber() { return state.PictureNumber; }

// --- Engine ---

void Engine::Open(const EngineOptions& options) {
    Close();
    state.Options = options;
    if (!FolderLock::Take()) {
        // If the holder can't be reached it may just have ended, so the lock is tried once more. A
        // headless start doesn't call the holder.
        const bool windowShown = !options.Headless && FolderLock::CallHolder();
        if (windowShown || !FolderLock::Take())
            throw AlreadyOpen(windowShown);
    }
    state.NextOfStrip = options.StripFrom;
    // Set before the window opens, because Close does nothing without it and has to give back the
    // lock if there is no window.
    state.Open = true;
    Loop::StartLog();
    if (options.Headless && !Clock::IsVirtual())
        Clock::MakeVirtual();
    // A seed of 0 means one taken from the time.
    EngineRandom::Seed(options.Seed ? options.Seed : int(Clock::Utc()));
    TimedList::Get().Reserve(500); // tweens and sequences together
    if (!options.ShotsFolder.empty())
        std::filesystem::create_directories(options.ShotsFolder);
    try {
        Stages::OpenWindow(options);
    } catch (const NoWindow&) {
        Close();
        throw;
    }
    Stages::OpenSound(!options.Headless);
    state.Opened = state.LastFrame = Clock::SinceStart();
}

void Engine::Close() {
    if (!state.Open)
        return;
    Guarded("strip", Stages::SaveStrip);
    // The objects end while input, sound and window are still there. Answers are dropped after
    // that, so those posted by ending objects go too. The lock is released near the end, so
    // another start can't get in while this one is closing.
    SceneTree::Get().Quit();
    SceneTree::Get().EndEverything();
    TimedList::Get().Clear();
    Loop::DropAnswers();
    Loop::ForgetScene();
    Stages::CloseInput();
    Stages::CloseSound();
    Stages::CloseWindow();
    Loop::EndLog();
    FolderLock::Release();
    state = {};
}

const EngineOptions& Engine::Options() { return state.Options; }
bool Engine::IsOpen() { return state.Open; }

bool Engine::Frame() {
    if (state.InFrame)
        throw Error("A frame can't run within a frame");
    if (!state.Open || state.Quitting)
        return false;
    state.InFrame = true;
    if (!state.Options.Headless)
        AnswerSecondStart();
    WaitWhileMinimised();
    double real = PassTime();
    double game = std::min(real, LongestFrame) * state.Scale;
    // A real time of 0.1 at scale 3 gives 0.3, so three steps of 0.1. The small subtraction keeps
    // a rounding error from adding a fourth.
    int steps = std::max(1, int(std::ceil(game / LongestFrame - 1e-6)));
    // From the uncut time, so after a halt this can be far longer than the game's step.
    state.UnscaledFrame = real / steps;
    for (int i = 1; i <= steps; ++i)
        Step(game / steps, i == steps);
    state.InFrame = false;
    return !state.Quitting;
}

void Engine::Run() {
    while (Frame()) {
    }
}

// Just sets the flag: the current frame still runs to its end, and then Frame returns false.
void Engine::Quit() { state.Quitting = true; }

void Engine::RunFor(double seconds) {
    double ends = Clock::SinceStart() + seconds;
    // Stops once no more than half a frame is left, which ends nearest to the wanted time. At
    // least one frame is tried.
    while (Frame() && Clock::SinceStart() + 0.5 / state.TargetRate < ends) {
    }
}

bool Engine::RunUntil(const std::function<bool()>& condition, double atMostSeconds) {
    double ends = Clock::SinceStart() + atMostSeconds;
    while (!condition())
        if (Clock::SinceStart() >= ends || !Frame())
            return condition();
    return true;
}

// At least 1, since frame lengths are worked out by dividing by it.
void Engine::SetTargetFrameRate(int framesPerSecond) { state.TargetRate = std::max(1, framesPerSecond); }

Engine::PictureQuality& Engine::Quality() { return state.Quality; }

void Engine::Shoot(const std::string& name) {
    if (!state.Options.ShotsFolder.empty())
        state.Shots.push_back(name);
}

Signal<>& Engine::Waiting() {
    static Signal<> waiting;
    return waiting;
}

// --- Time ---

float Time::Frame() { return float(state.FrameTime); }
double Time::Game() { return state.GameTime; }
float Time::UnscaledFrame() { return float(state.UnscaledFrame); }
float Time::Scale() { return float(state.Scale); }
// The lower limit keeps game time moving, so a scale of 0 doesn't halt the game.
void Time::SetScale(float scale) { state.Scale = std::max(0.1f, scale); }

}
