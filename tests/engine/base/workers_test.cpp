/*
 * Checks that low jobs cannot fill the whole pool and that a job's name reaches the thread that
 * runs it. The first test holds slow jobs on a latch while an urgent one passes.
 */
#include "engine/base/workers.h"

#include <gtest/gtest.h>
#include <pthread.h>

#include <latch>

#include "support/wait_until.h"

namespace kv {
namespace {

TEST(Workers, slow_work_leaves_threads_to_what_is_urgent) {
    std::latch release(1);
    std::atomic<int> begun = 0;
    Workers workers(3);
    for (int i = 0; i < 3; ++i)
        workers.run("slow", Priority::low, [&](StopFlag) {
            ++begun;
            release.wait();
        });
    wait_until([&] { return begun > 0; });
    const Job urgent = workers.run("urgent", Priority::high, [](StopFlag) {});
    wait_until([&] { return urgent.done(); });
    EXPECT_EQ(begun, 1);
    // Lets the blocked job return. The latch and the counter are declared before the workers and
    // so outlive them.
    release.count_down();
}

TEST(Workers, a_thread_bears_the_name_of_its_work) {
    Workers workers(1);
    // Linux thread names hold 15 characters and a closing zero, so the last two characters are cut
    // off.
    char name[16]{};
    workers
        .run("map square 20_18", Priority::normal,
             [&](StopFlag) { pthread_getname_np(pthread_self(), name, sizeof name); })
        .join();
    EXPECT_STREQ(name, "map square 20_1");
}

}  // namespace
}  // namespace kv
