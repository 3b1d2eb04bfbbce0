/*
 * Runs coroutines that belong to components and resumes them when what they wait for has come.
 * Start takes over a routine and steps it at once; Step resumes the innermost coroutine until one
 * really waits or the outermost is done. A Wait notes its kind in the Run, and TakeTurn,
 * EndOfFrame or Elapsed later steps that run again. Ended runs have an empty Outermost and stay in
 * the list until the next TakeTurn.
 */
#include "platform/scene/Routines.h"

#include "base/Clock.h"
#include "platform/Signal.h"
#include "platform/scene/Loop.h"
#include "platform/scene/SceneTree.h"
#include "platform/scene/TimedList.h"

#include <algorithm>

namespace ORVO {

using RoutineDetail::Turn;

// --- What a routine does when it waits ---

void Routine::await_suspend(Handle outer) noexcept {
    RoutineDetail::Run& run = *outer.promise().Run;
    handle.promise().Outer = outer;
    handle.promise().Run = &run;
    // Nothing is resumed here. Step sees GoesOn and resumes the inner routine from its own loop,
    // so nested awaits don't pile up on the stack.
    run.Innermost = handle;
    run.GoesOn = true;
}

void Routine::await_resume() const {
    // An error of the awaited routine travels on into the one that awaited it.
    if (handle && handle.promise().Error)
        std::rethrow_exception(handle.promise().Error);
}

bool RoutineDetail::Wait::await_suspend(Routine::Handle routine) {
    Run& run = *routine.promise().Run;
    // Suspends without noting a wait, as Step is about to end the run.
    if (run.Stopped)
        return true;
    // False lets the coroutine go on without suspending.
    if (Kind == Turn::Condition && Holds(Condition))
        return false;
    run.WaitsFor = Kind;
    run.Since = Loop::FrameNumber();
    run.Holds = Holds;
    run.Condition = Condition;
    if (Kind == Turn::RealSeconds)
        run.Until = Clock::SinceStart() + Time;
    if (Kind == Turn::Seconds)
        run.Entry = TimedList::Get().AddWait(run.Number, Time);
    return true;
}

bool RoutineHandle::Running() const { return number && RoutineRunner::Get().Running(*this); }

void RoutineHandle::Stop() {
    if (number)
        RoutineRunner::Get().Stop(*this);
}

// --- Running them ---

RoutineRunner& RoutineRunner::Get() {
    static RoutineRunner& runner = *new RoutineRunner;
    return runner;
}

RoutineHandle RoutineRunner::Start(Component& owner, Routine routine) {
    RoutineHandle handle;
    if (!routine.handle)
        return handle;
    Run& run = *runs.emplace_back(std::make_unique<Run>());
    run.Number = handle.number = ++started;
    run.Owner = &owner;
    run.Outermost = run.Innermost = std::exchange(routine.handle, {});
    run.Outermost.promise().Run = &run;
    ++owner.routines;
    Step(run);
    return handle;
}

RoutineRunner::Run* RoutineRunner::Find(std::uint64_t number) {
    // Numbers only grow and runs are appended, so the list is sorted by them.
    auto place = std::lower_bound(runs.begin(), runs.end(), number,
                                  [](const auto& run, std::uint64_t number) { return run->Number < number; });
    bool found =
        place != runs.end() && (*place)->Number == number && (*place)->Outermost && !(*place)->Stopped;
    return found ? place->get() : nullptr;
}

void RoutineRunner::Step(Run& run) {
    run.Stepping = true;
    do {
        run.GoesOn = false;
        Routine::Handle step = run.Innermost;
        step.resume();
        if (step.done()) { // the one who awaits it goes on in the same step
            run.Innermost = step.promise().Outer;
            run.GoesOn = bool(run.Innermost);
            if (!run.GoesOn)
                run.Stopped = true;
        }
    } while (run.GoesOn && !run.Stopped);
    run.Stepping = false;
    if (run.Stopped)
        End(run);
}

void RoutineRunner::Stop(const RoutineHandle& handle) {
    if (Run* run = Find(handle.number))
        Stop(*run);
}

void RoutineRunner::Stop(Run& run) {
    run.Stopped = true;
    // A frame that is executing can't be destroyed, so Step ends the run once the coroutine has
    // suspended.
    if (!run.Stepping)
        End(run);
}

void RoutineRunner::StopAll(Component& owner) {
    for (std::size_t i = 0; i < runs.size() && owner.routines; ++i)
        if (runs[i]->Owner == &owner && runs[i]->Outermost && !runs[i]->Stopped)
            Stop(*runs[i]);
}

void RoutineRunner::End(Run& run) {
    // Emptied first: whatever the destruction sets off then finds this run no longer there.
    Routine::Handle handle = std::exchange(run.Outermost, {});
    ended = true;
    --run.Owner->routines;
    TimedList::Get().Kill(std::exchange(run.Entry, 0));
    if (handle.done() && handle.promise().Error)
        try {
            std::rethrow_exception(handle.promise().Error);
        } catch (...) {
            ReportError("A routine of " + Describe(*run.Owner));
        }
    handle.destroy(); // releases what it and those that it awaits hold
}

void RoutineRunner::TakeTurn() {
    if (std::exchange(ended, false))
        std::erase_if(runs, [](const auto& run) { return !run->Outermost && !run->Stepping; });
    // The count is taken beforehand: runs started meanwhile had their first step in Start.
    for (std::size_t i = 0, count = runs.size(); i < count; ++i) {
        Run& run = *runs[i];
        if (!run.Outermost)
            continue;
        bool goesOn = false;
        // A wait begun in frame 12 goes on in frame 13 at the earliest.
        if (run.WaitsFor == Turn::Frame)
            goesOn = run.Since < Loop::FrameNumber();
        else if (run.WaitsFor == Turn::RealSeconds)
            goesOn = Clock::SinceStart() >= run.Until;
        else if (run.WaitsFor == Turn::Condition &&
                 !Guarded("condition of a routine", [&] { goesOn = run.Holds(run.Condition); }))
            Stop(run);
        if (goesOn)
            Step(run);
    }
}

void RoutineRunner::EndOfFrame() {
    // A run that waits for the end of the frame again has its index behind it, and waits for the
    // next.
    for (std::size_t i = 0, count = runs.size(); i < count; ++i)
        if (runs[i]->Outermost && runs[i]->WaitsFor == Turn::EndOfFrame)
            Step(*runs[i]);
}

void RoutineRunner::Elapsed(std::uint64_t number) {
    if (Run* run = Find(number)) {
        // The timed entry is used up, so End has none to kill.
        run->Entry = 0;
        Step(*run);
    }
}

}
