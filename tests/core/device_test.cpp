#include "core/device.h"

#include <gtest/gtest.h>

#include "support/test_client.h"

namespace kv {
namespace {

TEST(Device, notes_from_any_thread_reach_the_report_on_the_main_thread) {
    TestClient client;
    std::vector<std::string> noted;
    client.core.device.noted.connect(client.core.device, [&](const std::string& text) {
        EXPECT_TRUE(is_main_thread());
        noted.push_back(text);
    });
    client.core.device.note("первая");
    EXPECT_EQ(noted.size(), 1u);
    client.workers
        .run("test", Priority::normal, [&](StopFlag) { client.core.device.note("вторая"); })
        .join();
    EXPECT_EQ(noted.size(), 1u);
    client.frame();
    EXPECT_EQ(noted, (std::vector<std::string>{"первая", "вторая"}));
}

}  // namespace
}  // namespace kv
