#pragma once

#include "platform/Ref.h"

#include <coroutine>
#include <cstdint>
#include <exception>
#include <type_traits>
#include <utility>

namespace ORVO {

namespace RoutineDetail {
struct Run; // platform/scene/Routines.h: a started routine, with those that it awaits
}

// What happens over several frames, written as one function:
//
//     Routine Door::Knock() {
//         PlayKnock();
//         co_await Seconds(0.5);
//         co_await Open(); // another routine
//     }
//     …
//     door.Start(door.Knock());
//
// Nothing runs before `Component::Start` or `co_await` begins it; its first step then runs at once.
// It ends silently when its owner's object is switched off or destroyed; what it holds is released. Take
// parameters by value, make none of lambdas with captures, and name what has braces before a `co_await`.
class [[nodiscard]] Routine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    Routine(Routine&& other) noexcept : handle(std::exchange(other.handle, {})) {}
    Routine& operator=(Routine&&) = delete;
    ~Routine() {
        if (handle)
            handle.destroy();
    }

    // Awaited by another routine.
    bool await_ready() const noexcept { return !handle || handle.done(); }
    void await_suspend(Handle outer) noexcept;
    void await_resume() const;

private:
    friend class RoutineRunner;
    explicit Routine(Handle handle) : handle(handle) {}
    Handle handle;
};

// A started routine. Stopping it also ends the routines that it awaits in place; what it started on
// its own goes on.
class RoutineHandle {
public:
    bool Running() const;
    void Stop();

private:
    friend class RoutineRunner;
    std::uint64_t number = 0;
};

// What a routine can wait for, besides other routines.
struct NextFrame {};  // the next frame's turn of the routines
struct EndOfFrame {}; // until this frame has been drawn
struct Seconds {      // of game time
    double Time;
    explicit Seconds(double time) : Time(time) {}
};
struct RealSeconds {
    double Time;
    explicit RealSeconds(double time) : Time(time) {}
};

// Until a condition holds: at once when it does, else in the first frame that finds it true.
// The condition may look at `this`, references and numbers, but own nothing (g++ 12 destroys owning
// closures in `co_await` twice).
template<class Condition> struct Until {
    static_assert(std::is_trivially_copyable_v<Condition>, "the condition must not own anything");
    Condition Holds;
    explicit Until(Condition condition) : Holds(condition) {}
};

namespace RoutineDetail {

enum class Turn { Frame, EndOfFrame, Seconds, RealSeconds, Condition };

struct Wait {
    Turn Kind;
    double Time = 0;
    bool (*Holds)(void*) = nullptr;
    void* Condition = nullptr;

    bool await_ready() const { return false; }
    bool await_suspend(Routine::Handle routine); // false: it goes on at once
    void await_resume() const {}
};

template<class C> struct WaitUntil : Wait {
    C Copy;
    explicit WaitUntil(C condition) : Wait{Turn::Condition}, Copy(condition) {
        Holds = [](void* copy) { return bool((*static_cast<C*>(copy))()); };
    }
    bool await_suspend(Routine::Handle routine) {
        Condition = &Copy; // it stands in the routine's frame from here on
        return Wait::await_suspend(routine);
    }
};

}

struct Routine::promise_type {
    Handle Outer;                      // the routine that awaits this one
    std::exception_ptr Error;          // what ended it, for that one
    RoutineDetail::Run* Run = nullptr; // what it is part of

    Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { Error = std::current_exception(); }

    RoutineDetail::Wait await_transform(NextFrame) { return {RoutineDetail::Turn::Frame}; }
    RoutineDetail::Wait await_transform(EndOfFrame) { return {RoutineDetail::Turn::EndOfFrame}; }
    RoutineDetail::Wait await_transform(Seconds wait) { return {RoutineDetail::Turn::Seconds, wait.Time}; }
    RoutineDetail::Wait await_transform(RealSeconds wait) {
        return {RoutineDetail::Turn::RealSeconds, wait.Time};
    }
    template<class C> RoutineDetail::WaitUntil<C> await_transform(Until<C> until) {
        return RoutineDetail::WaitUntil<C>(until.Holds);
    }
    Routine&& await_transform(Routine&& routine) { return std::move(routine); }
};

}
