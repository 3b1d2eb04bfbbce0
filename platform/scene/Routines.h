#pragma once

#include "platform/SceneObject.h"

#include <memory>
#include <vector>

namespace ORVO {

// A started routine. It is stepped from the outside: whoever awaits another routine, or is awaited by
// one, only leaves word of it here, so no routine ever runs inside another one's frame.
struct RoutineDetail::Run {
    std::uint64_t Number = 0;
    Component* Owner = nullptr;
    Routine::Handle Outermost, Innermost;
    bool Stepping = false;
    bool GoesOn = false;  // the step isn't over: another one of the routines goes on
    bool Stopped = false; // while it was stepping; ends with the step

    Turn WaitsFor = Turn::Frame;
    std::uint64_t Since = 0; // the frame in which the wait began
    double Until = 0;        // real time
    bool (*Holds)(void*) = nullptr;
    void* Condition = nullptr;
    std::uint64_t Entry = 0; // of the timed list
};

class RoutineRunner {
public:
    static RoutineRunner& Get();

    RoutineHandle Start(Component& owner, Routine routine);
    bool Running(const RoutineHandle& handle) { return Find(handle.number); }
    void Stop(const RoutineHandle& handle);
    void StopAll(Component& owner);

    void TakeTurn();                    // those that wait for a frame, a condition or real time
    void EndOfFrame();                  // those that wait for the picture
    void Elapsed(std::uint64_t number); // a wait in game time

private:
    using Run = RoutineDetail::Run;

    Run* Find(std::uint64_t number);
    void Step(Run& run);
    void Stop(Run& run);
    void End(Run& run);

    std::vector<std::unique_ptr<Run>> runs; // in the order in which they were started
    std::uint64_t started = 0;
    bool ended = false; // some of them
};

}
