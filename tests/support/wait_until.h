#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

namespace kv {

// Until the workers are done.
template <class Done>
void wait_until(Done done) {
    for (int i = 0; i < 5000 && !done(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_TRUE(done());
}

}  // namespace kv
