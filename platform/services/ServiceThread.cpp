/*
 * Runs pieces of work one at a time, in the order given, on one worker thread that starts with the
 * first of them. Do queues the work and returns; Finish blocks until the queue is empty. While the
 * clocks are virtual, Do empties the queue and then runs the work on the caller's own thread.
 */
#include "platform/services/ServiceThread.h"

#include "base/Clock.h"
#include "platform/Signal.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace ORVO::ServiceThread {

namespace {

class Line {
public:
    ~Line() {
        {
            std::lock_guard guard(lock);
            ending = true;
        }
        changed.notify_all();
        if (thread.joinable())
            thread.join();
    }

    void Add(std::function<void()> one) {
        std::lock_guard guard(lock);
        if (!thread.joinable())
            thread = std::thread([this] { Run(); });
        waiting.push_back(std::move(one));
        changed.notify_all();
    }

    void Finish() {
        std::unique_lock guard(lock);
        // Work on the worker must not call this: its own entry is still in the queue, so the wait
        // would never end.
        changed.wait(guard, [this] { return waiting.empty(); });
    }

private:
    void Run() {
        std::unique_lock guard(lock);
        while (true) {
            // An ending line still works off what is waiting; it returns only once the queue is
            // empty.
            changed.wait(guard, [this] { return ending || !waiting.empty(); });
            if (waiting.empty())
                return;
            std::function<void()>& next = waiting.front(); // stays put: nobody else takes from the front
            // Run unlocked, so that others can add work meanwhile.
            guard.unlock();
            Guarded("service", next);
            guard.lock();
            // Removed only after it has run: an empty queue therefore also means that nothing is
            // still running.
            waiting.pop_front();
            changed.notify_all();
        }
    }

    std::mutex lock;
    std::condition_variable changed;
    std::deque<std::function<void()>> waiting;
    std::thread thread;
    bool ending = false;
};

Line& Only() {
    static Line line;
    return line;
}

}

void Do(std::function<void()> work) {
    if (Clock::IsVirtual()) {
        Finish(); // what was asked before they became so
        Guarded("service", work);
    } else
        Only().Add(std::move(work));
}

void Finish() { Only().Finish(); }

}
