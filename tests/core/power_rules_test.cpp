/*
 * Checks three rules as plain functions and values, without a client: the frame cap, the scale of
 * the 3D picture and the cap for a hot device.
 */
#include "core/power_rules.h"

#include <gtest/gtest.h>

namespace kv {
namespace {

TEST(PowerRules, the_frame_rate_follows_what_goes_on) {
    struct {
        FrameCapCase now;
        // Idling lowers the cap to 30 at most, loading lifts it to 60, heat limits even that, and
        // the background beats them all with 10.
        int cap;
    } const CASES[] = {
        {{.wanted = 120}, 120},
        {{.wanted = 120, .idle = true}, 30},
        {{.wanted = 15, .idle = true}, 15},
        {{.wanted = 30, .loading = true}, 60},
        {{.wanted = 60, .idle = true, .loading = true}, 60},
        {{.wanted = 60, .loading = true, .thermal_cap = 45}, 45},
        {{.wanted = 60, .loading = true, .background = true}, 10},
    };
    for (const auto& [now, cap] : CASES) EXPECT_EQ(frame_cap(now), cap);
}

TEST(PowerRules, phones_with_many_pixels_draw_the_world_in_fewer) {
    struct {
        Scale3dCase now;
        // 1440 pixels are brought down to 1080, which is 0.75. For 4000 that would be 0.27, so the
        // lower limit of 0.7 holds, as it does for 50 percent.
        float scale;
    } const CASES[] = {
        {{.short_side = 1440}, 0.75f},
        {{.short_side = 1080}, 1},
        {{.short_side = 4000}, 0.7f},
        {{.percent = 100, .short_side = 1440}, 1},
        {{.gfx_quality = 2, .short_side = 1440}, 1},
        {{.percent = 85, .gfx_quality = 2}, 0.85f},
        {{.percent = 50}, 0.7f},
        {{.percent = 0}, 1},
        {{.percent = 75, .allowed = false}, 1},
    };
    for (const auto& [now, scale] : CASES) EXPECT_FLOAT_EQ(scale_3d(now), scale);
}

TEST(PowerRules, heat_counts_at_once_and_cooling_after_two_minutes) {
    ThermalCap heat;
    EXPECT_FALSE(heat.update(-1));
    EXPECT_FALSE(heat.update(2));
    EXPECT_TRUE(heat.update(4));
    EXPECT_EQ(heat.cap(), 45);
    // update() returns whether the cap changed. It takes twelve cool readings in a row to lift it,
    // so eleven do nothing, and one hot reading starts the count again.
    for (int readings = 1; readings < 12; ++readings) EXPECT_FALSE(heat.update(2));
    EXPECT_FALSE(heat.update(4)) << "the count begins anew";
    for (int readings = 1; readings < 12; ++readings) EXPECT_FALSE(heat.update(2));
    EXPECT_TRUE(heat.update(2));
    EXPECT_EQ(heat.cap(), 0);
    EXPECT_TRUE(heat.update(6));
    EXPECT_EQ(heat.cap(), 30);
}

}  // namespace
}  // namespace kv
