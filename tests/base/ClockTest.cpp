#include "base/Clock.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

using namespace ORVO;

// Nearly all other tests stop it.
TEST(Clock, GoesWithTheOneOnTheWallUntilItIsStopped) {
    auto wall = [] {
        const auto now = std::chrono::system_clock::now().time_since_epoch();
        return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
    };
    for (int look = 0; look < 5; ++look) {
        const std::int64_t before = wall();
        const double since = Clock::SinceStart();
        const std::int64_t now = Clock::Utc();
        EXPECT_GE(now, before);
        EXPECT_LE(now, wall());
        std::this_thread::sleep_for(std::chrono::milliseconds(7));
        const double passed = Clock::SinceStart() - since;
        EXPECT_GE(passed, 0.007);
        EXPECT_LE(passed, double(wall() - before + 1) / 1000) << "however busy the machine is";
    }

    const std::int64_t christmas = 1766620800000;
    Clock::MakeVirtual(christmas);
    const double since = Clock::SinceStart();
    std::this_thread::sleep_for(std::chrono::milliseconds(3));
    EXPECT_EQ(Clock::Utc(), christmas);
    Clock::Advance(1.5);
    EXPECT_EQ(Clock::Utc(), christmas + 1500);
    EXPECT_DOUBLE_EQ(Clock::SinceStart(), since + 1.5);
}
