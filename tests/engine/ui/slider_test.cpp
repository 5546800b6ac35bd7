/*
 * Checks that a slider from 7 to 100 in steps of 10 brings values set by the program or the player
 * to the nearest step, and reports the player's only.
 */
#include "engine/ui/slider.h"

#include "support/test_ui.h"

namespace kv {
namespace {

TEST(Slider, counts_its_steps_from_the_least_value_and_tells_only_of_the_player) {
    TestUi ui;
    auto& slider = ui.open<Slider>(7, 100, 10);
    slider.set_size({200, 20});
    ui.frame();
    std::vector<double> told;
    slider.changed.connect(slider, [&](double value) { told.push_back(value); });

    // Steps count from 7, so 20 becomes 17; the greatest value is reachable though it lies off the
    // steps.
    const std::pair<double, double> SET[]{{-5, 7}, {20, 17}, {99, 97}, {1e9, 100}};
    for (const auto& [asked, got] : SET) {
        slider.set_value(asked);
        EXPECT_EQ(slider.value(), got);
    }
    EXPECT_TRUE(told.empty());

    ui.tap({100, 10});
    EXPECT_EQ(told, std::vector<double>{57});
    ui.drag({100, 10}, {-50, 10});
    EXPECT_EQ(told.back(), 7);
}

}  // namespace
}  // namespace kv
