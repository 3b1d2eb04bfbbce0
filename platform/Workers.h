#pragma once

#include <atomic>
#include <functional>
#include <thread>

namespace ORVO {

// Work beside the main thread. It gets what it needs by value, looks at the stop flag often, and
// hands its result back with `Post`. Going away stops it and waits for it.
class Worker {
public:
    explicit Worker(std::function<void(const std::atomic<bool>& stop)> work);
    ~Worker();
    Worker(const Worker&) = delete;
    Worker& operator=(const Worker&) = delete;

    bool Running() const { return running; }
    void Stop(); // and waits

private:
    std::atomic<bool> stop = false;
    std::atomic<bool> running = true;
    std::thread thread;
};

}
