/*
 * Sets the memory figures that the system would report and checks when the device counts as low on
 * memory and how often a sweep is asked for. The bound for leaving the low state is higher than
 * the one for entering it, so the state does not flicker.
 */
#include "core/memory_watch.h"

#include <gtest/gtest.h>

#include "core/core.h"
#include "support/test_engine.h"

namespace kv {
namespace {

class MemoryWatchTest : public testing::Test {
protected:
    void start(const char* system, std::int64_t ram_mb) {
        engine.process.answers.machine.system = system;
        // These figures are in KB, while allocated below is in bytes, hence the shift by 20.
        engine.process.answers.memory.total = ram_mb * 1024;
        core.emplace(engine);
        core->memory.sweep.connect(core->memory, [this](MemoryWatch::Sweep&) { ++sweeps; });
    }
    bool low_with(std::int64_t available_mb) {
        engine.process.answers.memory.available = available_mb * 1024;
        engine.advance(3100);
        return core->device.is_memory_low();
    }
    bool low_on_ios_with(std::int64_t allocated_mb) {
        engine.process.answers.allocated = allocated_mb << 20;
        engine.advance(3100);
        return core->device.is_memory_low();
    }

    TestEngine engine;
    std::optional<Core> core;
    int sweeps = 0;
};

TEST_F(MemoryWatchTest, memory_is_low_until_there_is_plenty_again) {
    start("Android", 4000);
    EXPECT_FALSE(low_with(500));
    EXPECT_TRUE(low_with(470));
    EXPECT_EQ(sweeps, 1);
    // 700 MB would not have started the low state, but they do not end it either.
    EXPECT_TRUE(low_with(700)) << "not plenty yet";
    EXPECT_TRUE(low_with(-1024)) << "unknown";
    EXPECT_EQ(sweeps, 1);
    engine.advance(18'000);
    // While memory stays low, the sweep is repeated after a while.
    EXPECT_EQ(sweeps, 2);
    EXPECT_FALSE(low_with(900));
}

TEST_F(MemoryWatchTest, an_iphone_goes_by_its_own_use_and_by_warnings) {
    start("iOS", 3000);  // allows 1800 MB, of which 300 are taken as given
    // Left are 1800 - 300 - 1040 = 460 MB, which is enough; 440 are not. Afterwards 600 are still
    // low and 650 end it.
    EXPECT_FALSE(low_on_ios_with(1040));
    EXPECT_TRUE(low_on_ios_with(1060));
    EXPECT_TRUE(low_on_ios_with(900));
    EXPECT_FALSE(low_on_ios_with(850));

    engine.window.input.push(Notice::memory_low);
    engine.frame();
    EXPECT_TRUE(core->device.is_memory_low());
    engine.advance(28'000);
    // A warning from the system holds for a time by itself, although the 850 MB in use are no
    // longer low.
    EXPECT_TRUE(core->device.is_memory_low());
    engine.advance(6000);
    EXPECT_FALSE(core->device.is_memory_low());
}

}  // namespace
}  // namespace kv
