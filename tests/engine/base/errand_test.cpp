#include "engine/base/errand.h"

#include <gtest/gtest.h>

#include <latch>

namespace kv {
namespace {

// An owner that leaves must not hold up the frame until the pool has time for it.
TEST(Errand, work_that_has_not_begun_never_runs_when_its_owner_leaves) {
    std::latch busy(1), release(1);
    bool ran = false;
    {
        Workers workers(1);
        Job other = workers.run("other", Priority::high, [&](StopFlag) {
            busy.count_down();
            release.wait();
        });
        busy.wait();
        {
            Errand<int> errand(workers);
            errand.start("queued", [&](StopFlag) { return ran = true; });
        }
        release.count_down();
    }
    EXPECT_FALSE(ran);
}

}  // namespace
}  // namespace kv
