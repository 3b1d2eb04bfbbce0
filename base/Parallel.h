#pragma once

#include <algorithm>
#include <atomic>
#include <thread>
#include <vector>

namespace ORVO {

// Does `work` for each number from 0 up to `count` on all cores, in any order, and waits until all is done.
template<class Work> void InParallel(std::size_t count, const Work& work) {
    std::atomic<std::size_t> next = 0;
    auto takeTurns = [&] {
        for (std::size_t i; (i = next++) < count;)
            work(i);
    };
    std::vector<std::jthread> helpers;
    for (std::size_t i = 1; i < std::min<std::size_t>(std::thread::hardware_concurrency(), count / 16); ++i)
        helpers.emplace_back(takeTurns);
    takeTurns();
}

}
