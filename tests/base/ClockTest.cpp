/*
 * Checks that the clock follows the wall clock, a machine's sleep included, until it is made
 * virtual and moves by Advance alone. The clock_gettime defined here adds made-up seconds to two
 * of the system's clocks. The test ends with the clock virtual again at an ordinary date.
 */
#include "base/Clock.h"

#include <gtest/gtest.h>

#include <chrono>
#include <ctime>
#include <sys/syscall.h>
#include <thread>
#include <unistd.h>

using namespace ORVO;

static std::int64_t slept = 0; // seconds

// In place of the system's: a machine that has slept. Only some of its clocks went on meanwhile.
extern "C" int clock_gettime(clockid_t clock, timespec* now) noexcept {
    // Asks the kernel directly, since a call by name would come back to this function.
    const int result = int(syscall(SYS_clock_gettime, clock, now));
    if (clock == CLOCK_REALTIME || clock == CLOCK_BOOTTIME)
        now->tv_sec += slept;
    return result;
}

// Nearly all other tests stop it.
TEST(Clock, GoesWithTheOneOnTheWallUntilItIsStopped) {
    auto wall = [] {
        const auto now = std::chrono::system_clock::now().time_since_epoch();
        return std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
    };
    EXPECT_LT(Clock::SinceStart(), 300) << "of the game, not of the machine";
    for (int look = 0; look < 5; ++look) {
        const std::int64_t before = wall();
        const double since = Clock::SinceStart();
        const std::int64_t now = Clock::Utc();
        EXPECT_GE(now, before);
        EXPECT_LE(now, wall());
        std::this_thread::sleep_for(std::chrono::milliseconds(7));
        // Odd looks sleep 30000 seconds, a little over eight hours, and even ones not at all.
        const int night = look % 2 * 30000;
        slept += night;
        const double passed = Clock::SinceStart() - since;
        EXPECT_GE(passed, night + 0.007);
        // wall() cuts off parts of a millisecond, so the true span can be up to one longer than
        // the difference.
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

    constexpr std::int64_t day = 86400000;
    for (std::int64_t wrong : {-day, 4000000 * day}) { // a computer may be set to any
        Clock::MakeVirtual(wrong);
        EXPECT_GE(Clock::Utc(), day);
        EXPECT_LT(Clock::Utc(), 3000000 * day);
    }
    Clock::MakeVirtual(christmas);
}
