#include "kit/stat_bar.h"

#include <gtest/gtest.h>

#include "kit/ui_style.h"
#include "support/test_client.h"

namespace kv {
namespace {

TEST(StatBar, is_filled_by_its_share) {
    StatBar bar(UiStyle::HP);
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

}  // namespace
}  // namespace kv
