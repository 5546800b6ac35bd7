/*
 * Checks that a board page sent again, the same but for the numbers in its commands, disturbs
 * neither the shop window in front of it nor the field being written in. The fixture holds both
 * windows and feeds them with server messages.
 */
#include <fmt/format.h>

#include "engine/ui/text_field.h"
#include "kit/settings_ui.h"
#include "net/world_messages.h"
#include "pages/board_window.h"
#include "support/window_test.h"
#include "trade/shop_messages.h"
#include "trade/shop_window.h"

namespace kv {
namespace {

// The server sends the page again, with other numbers in its commands.
struct BoardAgain : WindowTest<BoardWindow, ShopWindow> {
    void say_page(const std::string& html) {
        say(ShowBoard{true, {}, "1\b" + html});
        frame();
    }
    bool sees_shop() {
        auto& shop = *tree.root().find_below<ShopWindow>();
        // Being open is not enough: the hit at the centre of the shop's window must land in the
        // shop, which fails if the board lies over it.
        const Control* hit = ui.hit(shop.find_below<GameWindow>()->screen_rect().centre());
        return shop.is_open() && hit && hit->is_below(shop);
    }
};

TEST_F(BoardAgain, stays_behind_the_shop_that_it_has_opened) {
    const auto page = [](const char* number) {
        return fmt::format("<a action=\"bypass -h 1{}\">Shop</a>", number);
    };
    say_page(page("a"));
    press("Shop");
    say(BuyList{});
    frame();
    EXPECT_TRUE(sees_shop());
    say_page(page("b"));
    EXPECT_TRUE(sees_shop()) << "the same page again";
    say(BuyList{});
    frame();
    // Flipping the setting changes the board's look while the shop is open; that must not bring
    // the board forward either.
    kit.settings.set_value("board_new", !kit.settings.value("board_new").as_bool());
    frame();
    EXPECT_TRUE(sees_shop()) << "its look was changed";
}

TEST_F(BoardAgain, leaves_the_player_writing) {
    for (const char* start : {"<edit var=q>", "<mpage><mhtml><input var=q>"}) {
        const auto page = [&](const char* number) {
            return fmt::format("{}<a action=\"bypass -h 1{} $q\">Find</a>", start, number);
        };
        say_page(page("a"));
        fill_in(0, "12");
        say_page(page("b"));
        EXPECT_EQ(window().find_below<TextField>()->text(), "12") << start;
        EXPECT_TRUE(window().find_below<TextField>()->has_focus()) << start;
    }
}

}  // namespace
}  // namespace kv
