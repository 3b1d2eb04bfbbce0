#pragma once

#include <functional>

namespace ORVO {

// The services inside the process are asked one after the other, beside the main thread, so that a
// slow answer costs no frame and every answer sees what the calls before it have changed. While the
// clocks are virtual they are asked in line, and each run of a test is the same.
namespace ServiceThread {

void Do(std::function<void()> work);
void Finish(); // waits until everything asked so far has been done

}

}
