/*
 * Tests the thread that does slow work beside the game: jobs given to Do run one after the other,
 * Finish waits for them, and the end of the program does not cut them off.
 */
#include "platform/services/ServiceThread.h"

#include "base/Clock.h"

#include <gtest/gtest.h>

#include <future>
#include <thread>
#include <vector>

using namespace ORVO;

// What was bought a moment before is still delivered.
TEST(ServiceThread, EndsItsWorkWhenTheGameIsClosed) {
    // The thread must start in the process that exits. This style runs the test anew in a fresh
    // one instead of going on in a forked copy.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(
        {
            ServiceThread::Do([] { std::this_thread::sleep_for(std::chrono::milliseconds(20)); });
            ServiceThread::Do([] { std::fputs("delivered", stderr); });
            std::exit(0);
        },
        testing::ExitedWithCode(0), "delivered");
}

TEST(ServiceThread, WorksInOrderBesideTheMainThread) {
    if (Clock::IsVirtual())
        GTEST_SKIP() << "an earlier test of this process has stopped the clocks";
    std::vector<int> done;
    std::thread::id worker;
    for (int i = 0; i < 1000; ++i)
        ServiceThread::Do([&done, &worker, i] {
            worker = std::this_thread::get_id();
            done.push_back(i);
        });
    // The jobs write to locals of this test without a lock, so nothing may be read before this
    // returns.
    ServiceThread::Finish();
    ASSERT_EQ(done.size(), 1000u);
    for (int i = 0; i < 1000; ++i)
        EXPECT_EQ(done[i], i);
    EXPECT_NE(worker, std::this_thread::get_id());

    auto later = std::make_shared<std::promise<void>>(); // it sleeps by now
    ServiceThread::Do([later] { later->set_value(); });
    EXPECT_EQ(later->get_future().wait_for(std::chrono::seconds(10)), std::future_status::ready);
}
