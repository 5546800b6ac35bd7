/*
 * Checks the share a bar shows, how often it is recorded anew, and which pictures it takes from
 * the world's files. The first test needs no client, the second counts recordings per frame, and
 * the last one looks at pixels of a rendered screen.
 */
#include "kit/stat_bar.h"

#include <gtest/gtest.h>

#include "engine/files/image_codec.h"
#include "kit/ui_style.h"
#include "support/model_viewer.h"
#include "support/test_client.h"
#include "support/wait_until.h"

namespace kv {
namespace {

TEST(StatBar, is_filled_by_its_share) {
    StatBar bar(UiStyle::HP);
    // Shares stay within 0 and 1: 150 of 100 gives 1 and -1 gives 0. A maximum of zero or less
    // gives 0 instead of a division.
    struct {
        double value, max, ratio;
    } const CASES[]{{50, 200, 0.25}, {150, 100, 1}, {-1, 100, 0}, {7, 0, 0}, {7, -1, 0}};
    for (const auto& [value, max, ratio] : CASES) {
        bar.set_value(value, max);
        EXPECT_EQ(bar.ratio(), ratio) << value << " / " << max;
    }
}

TEST(StatBar, draws_only_when_something_changed) {
    TestClient client;
    auto& bar = client.open<StatBar>(UiStyle::HP);
    // Counts the recordings that one change causes, including those of the frame after it.
    const auto drawings = [&](auto change) {
        const int before = client.ui.work().recordings;
        change();
        client.frame();
        return client.ui.work().recordings - before;
    };
    EXPECT_EQ(drawings([&] { bar.set_value(5, 10); }), 1);
    EXPECT_EQ(drawings([&] { bar.set_value(5, 10); }), 0);
    EXPECT_EQ(drawings([&] { bar.set_text("-"); }), 1);
    EXPECT_EQ(drawings([&] { bar.set_colour(UiStyle::MP); }), 1);
}

TEST(StatBar, shows_the_pictures_that_belong_to_its_colour) {
    ModelViewer screen({100, 20});
    Core core(screen);
    Kit kit(core, screen);
    constexpr auto FOLDER = "user:/world/ui/zrui_ch3/";
    constexpr Colour RED{1, 0, 0}, BLUE{0, 0, 1};
    screen.files.make_folders(FOLDER);
    screen.files.mount(screen.files.system_path("user:/world").string());
    save_png(screen.files, FOLDER + std::string("fill.png"), Image(4, 4, RED));
    save_png(screen.files, FOLDER + std::string("back.png"), Image(4, 4, BLUE));
    screen.files.write_whole(FOLDER + std::string("_list.json"), bytes_of(R"([
        ["ps_hpbar", "fill.png", 4, 4, 4, 4], ["ps_hpbar_back", "back.png", 4, 4, 4, 4]])"));

    auto& bar = screen.tree.root().make<StatBar>(UiStyle::HP);
    bar.fill_parent();
    bar.set_text("-");
    // Half of 100 pixels is filled, so x = 25 lies in the fill and x = 75 in the back.
    bar.set_value(1, 2);
    const auto seen = [&](int x) { return screen.picture().at(x, 10); };
    // The pictures may arrive after the bar is first drawn, hence the wait.
    wait_until([&] { return seen(25) == RED; });
    EXPECT_EQ(seen(75), BLUE);
    // No picture is listed for green, so the plain colour has to show at once, without a wait.
    bar.set_colour({0, 1, 0});
    EXPECT_EQ(seen(25), Colour(0, 1, 0)) << "has none";
    screen.leave();
}

}  // namespace
}  // namespace kv
