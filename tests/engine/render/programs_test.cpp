/*
 * Plays several starts of the program that share one folder, to see when Programs goes on keeping
 * built programs on the disk. What one start leaves there decides how the next behaves. A driver
 * that dies is played by a CountingGpu with dies set, and the process that ends is a child made by
 * EXPECT_EXIT, so its files remain while the memory of the test is unchanged.
 */
#include "engine/render/programs.h"

#include <gtest/gtest.h>

#include "engine/base/log.h"
#include "engine/render/counting_gpu.h"
#include "support/test_folder.h"

namespace kv {
namespace {

// Several starts of the program with one folder.
struct StoredPrograms : testing::Test {
    struct Start {
        explicit Start(StoredPrograms& test) : programs(test.gpu, test.files, test.workers) {
            built = !!programs.build({.vertex = "any"});
            // Waiting here lets the next start find the files of this one.
            test.workers.finish([] {});  // what is stored is on the disk
        }
        Programs programs;
        bool built;
    };
    std::size_t stored() const { return files.list("user:/shader_cache").size(); }

    TestFolder folder;
    Files files{{folder.path, folder.path}};
    Workers workers;
    CountingGpu gpu;
};

TEST_F(StoredPrograms, a_driver_dies_of_them_twice_at_most) {
    log::Catcher catcher([](const log::Entry&) {});
    gpu.dies = true;
    // A round has three starts: one that keeps programs, one that ends with code 1, and one that
    // no longer keeps them.
    for (int deaths = 0; deaths < 2; ++deaths) {
        EXPECT_TRUE(Start(*this).programs.keeps()) << "the first time it may have been the player";
        EXPECT_EXIT(Start(*this), testing::ExitedWithCode(1), "");
        EXPECT_FALSE(Start(*this).programs.keeps());
    }
    // After the second death keeping stays off from start to start, though programs are still
    // built. A new driver version turns it on again.
    for (int i = 0; i < 2; ++i) {
        const Start next(*this);
        EXPECT_TRUE(next.built);
        EXPECT_FALSE(next.programs.keeps());
    }
    gpu.facts_.version = "A new driver";
    gpu.dies = false;
    EXPECT_TRUE(Start(*this).programs.keeps());
}

TEST_F(StoredPrograms, a_death_is_forgotten_once_they_have_served_for_a_while) {
    log::Catcher catcher([](const log::Entry&) {});
    // Three deaths are one more than the test above allows; the two evenings of 20,000 frames in
    // between make the third round possible.
    for (int deaths = 0; deaths < 3; ++deaths) {
        EXPECT_TRUE(Start(*this).programs.keeps()) << "after " << deaths;
        gpu.dies = true;
        EXPECT_EXIT(Start(*this), testing::ExitedWithCode(1), "");
        gpu.dies = false;
        EXPECT_FALSE(Start(*this).programs.keeps());
        const auto play = [&] {
            Start evening(*this);
            for (int i = 0; i < 20'000; ++i) evening.programs.frame_drawn();
            workers.finish([] {});
        };
        play();
        play();
    }
}

TEST_F(StoredPrograms, a_program_that_starts_beside_another_does_not_take_it_for_dead) {
    EXPECT_TRUE(Start(*this).programs.keeps());
    // This start is still alive while the next one begins, so its unfinished run must not count as
    // a death.
    const Start one(*this);
    EXPECT_TRUE(Start(*this).programs.keeps());
}

TEST_F(StoredPrograms, are_none_where_the_driver_cannot_or_must_not) {
    gpu.stored = {};
    EXPECT_FALSE(Start(*this).programs.keeps());
    gpu.stored = {1};
    gpu.facts_.adapter = "Adreno (TM) 505";
    EXPECT_FALSE(Start(*this).programs.keeps());
    // Neither refusal, by missing support or by adapter name, may leave a file behind.
    EXPECT_EQ(stored(), 0u);
    gpu.facts_.adapter = "Adreno (TM) 650";
    EXPECT_TRUE(Start(*this).programs.keeps());
}

}  // namespace
}  // namespace kv
