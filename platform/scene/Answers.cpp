/*
 * Queues callbacks under a lock until the frame step runs them in the order they came, skipping
 * those whose owner is gone.
 */
#include "platform/Signal.h"
#include "platform/scene/Loop.h"

#include <mutex>

namespace ORVO {

namespace {

struct Answer {
    Ref<const Tracked> Owner;
    std::function<void()> Call;
};
std::mutex listLock;
std::vector<Answer> waiting;

std::vector<Answer> Take() {
    // The lock covers just the swap, so a running answer may itself call Post without a deadlock.
    std::lock_guard hold(listLock);
    return std::exchange(waiting, {});
}

}

void Post(Ref<const Tracked> owner, std::function<void()> answer) {
    std::lock_guard hold(listLock);
    waiting.push_back({owner, std::move(answer)});
}

void Loop::HandOutAnswers() {
    for (Answer& answer : Take()) // what comes in meanwhile waits for the next frame
        if (answer.Owner)
            Guarded("answer", answer.Call);
}

void Loop::DropAnswers() { Take(); }

}
