/*
 * Puts one brook near the player and judges the ambience by the peak of the rendered output. Both
 * tests wait until the brook is audible and then run two more seconds, so that the loudness they
 * compare with is taken after the fade.
 */
#include "sound/ambience.h"

#include "engine/scene/camera.h"
#include "sound/audible_world.h"

namespace kv {
namespace {

constexpr std::string_view INDEX = R"({"ui": {}})";

// A brook 4 units to the east of the player.
constexpr auto BROOK = R"({"sounds": ["brook"], "o": [[400, 0, 0, 0, 2000, 255, 64, 0, 0]]})";

class AmbienceTest : public testing::Test {
protected:
    AudibleWorld test{INDEX, {{"maps/20_18/ambient.json", BROOK}}};

    AmbienceTest() { test.add_sound("brook", 440, 1); }

    float loudest() {
        float most = 0;
        for (const float sample : test.Engine::audio.render(50))
            most = std::max(most, std::abs(sample));
        return most;
    }
    void wait_for_brook() {
        wait_until([&] {
            test.run(0.1);
            return loudest() > 0.01f;
        });
    }
};

TEST_F(AmbienceTest, a_source_fades_in_at_its_place_and_out_again) {
    wait_for_brook();
    test.run(2);
    const float full = loudest();
    EXPECT_GT(full, 0.05f);
    test.audio->set_sfx_volume(0);
    // This looks into the middle of the fade; a sudden stop would fail the check against zero.
    test.run(0.3);
    EXPECT_LT(loudest(), full);
    EXPECT_GT(loudest(), 0);
    test.run(2);
    EXPECT_EQ(loudest(), 0);
}

TEST_F(AmbienceTest, a_wall_muffles_it) {
    wait_for_brook();
    test.run(2);
    const float open = loudest();
    // The wall stands at x = 2, between the player and the brook at x = 4.
    test.add_wall({2, 2, 0}, {0.5f, 8, 8});
    test.run(2);
    EXPECT_NEAR(loudest(), open / 5, open / 20);
}

}  // namespace
}  // namespace kv
