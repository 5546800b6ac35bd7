/*
 * Runs a particle effect and checks how many motes live, where they are drawn and that a seed
 * settles their places. The numbers follow from the form below.
 */
#include "engine/ui/particles.h"

#include <algorithm>

#include "support/test_ui.h"

namespace kv {
namespace {

// Motes that rise from a band below the screen and live five seconds.
Particles::Form motes() {
    return {.texture = Texture::make(Image(8, 8, WHITE)),
            .source = {{0, 720}, {1280, 10}},
            .rate = 20,
            .life = {5, 5},
            .size = {4, 8},
            .velocity = {{-5, -150}, {5, -50}},
            .ramp = {CLEAR, WHITE, CLEAR}};
}

TEST(Particles, fill_the_screen_from_the_first_frame_and_keep_their_number) {
    TestUi ui;
    auto& particles = ui.open<Particles>(motes());
    particles.fill_parent();
    particles.prerun(60);
    // 20 a second with a life of 5 seconds make 100, and the count stays there as new motes
    // replace old ones.
    EXPECT_EQ(particles.count(), 100u);
    ui.frame();
    const auto shown = ui.graphics.canvas.shown();
    EXPECT_GT(shown.size(), 80u);
    const auto highest = std::ranges::min(shown, {}, [](const auto& s) { return s.area.at.y; });
    // The fastest rise 150 a second and need 2.4 seconds from 720 to 360, so a prerun must have
    // carried some into the upper half by the first frame.
    EXPECT_LT(highest.area.at.y, 360);
    ui.advance(3000);
    EXPECT_EQ(particles.count(), 100u);
}

TEST(Particles, look_alike_with_an_equal_seed) {
    const auto places = [](std::uint64_t seed) {
        TestUi ui;
        ui.open<Particles>(motes(), seed).prerun(5);
        ui.frame();
        std::vector<float> found;
        for (const auto& shown : ui.graphics.canvas.shown()) found.push_back(shown.area.at.x);
        return found;
    };
    EXPECT_EQ(places(7), places(7));
    EXPECT_NE(places(7), places(8));
}

}  // namespace
}  // namespace kv
