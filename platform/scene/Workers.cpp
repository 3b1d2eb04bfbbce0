/*
 * Runs work on a thread of its own; Stop raises a flag and joins, so endless work has to watch it.
 */
#include "platform/Workers.h"

#include "platform/Signal.h"

namespace ORVO {

Worker::Worker(std::function<void(const std::atomic<bool>& stop)> work)
    : thread([this, work = std::move(work)] {
          Guarded("worker", [&] { work(stop); });
          running = false;
      }) {}

Worker::~Worker() { Stop(); }

void Worker::Stop() {
    stop = true;
    if (thread.joinable())
        thread.join();
}

}
