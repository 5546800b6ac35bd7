#include "auction/auction_window.h"

#include <gmock/gmock.h>

#include "auction/toast.h"
#include "faces/pages.h"
#include "items/bag_messages.h"
#include "items/inventory_window.h"
#include "kit/ui_features.h"
#include "net/world_messages.h"
#include "support/window_test.h"

namespace kv {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

struct AuctionHall : WindowTest<AuctionWindow, InventoryWindow> {
    AuctionHall() {
        core.config.build.meta_extensions = true;
        tree.service<UiFeatures>().parse("FEATURES:auction=1");
        say(ItemList{{{.obj = 5, .id = MONEY, .count = 3'000'000, .type2 = 4}}});
        window().take_line("AUC:cfg|24|3|C|6|57|57|0,0|0,0|0|0|57,1000|||1|1|wt=1;wt_tax=5");
        tree.service<UiRoot>().open_window("auction");
    }
    void answer(const std::vector<std::string>& lots) {
        advance(700);  // the window has asked
        window().take_line("AUC:list|all|0|1|" + std::to_string(lots.size()));
        for (const std::string& lot : lots) window().take_line("AUC:lot|" + lot);
        window().take_line("AUC:end|list");
        frame();
    }
    void touch(std::string_view text) {  // a tile with it
        Label* label = find_label(tree.root(), text);
        ASSERT_TRUE(label) << text;
        tap(*label);
    }
    std::vector<std::string> sent() {
        advance(700);
        std::vector<std::string> commands;
        for (const auto& request : heard<BypassRequest>()) commands.push_back(request.command);
        return commands;
    }
};

constexpr auto ARROWS = "8;17;0;10;57;90;3;1;Rorik;0;0;0;2000000000;0";
constexpr auto SWORD = "7;48;3;1;57;90000;0;0;Tamsin;0;0;0;2000000000;0";

TEST_F(AuctionHall, a_part_of_a_pile_is_bought) {
    answer({ARROWS, SWORD});
    picture("auction");
    touch("за 1 шт");
    EXPECT_THAT(shown(), Contains(HasSubstr("Rorik")));
    press("+");
    picture("auction_lot");
    press("Купить");
    press("Купить");  // in the question
    EXPECT_THAT(sent(), Contains("interface?auc_buy 8 6 90 57"));
    window().take_line("AUC:res|buy|no|1|Уже продано");
    frame();
    EXPECT_THAT(shown(), Contains("Уже продано"));
    window().take_line("AUC:res|buy|ok");
    frame();
    EXPECT_THAT(shown(), Not(Contains("История цен")));
}

TEST_F(AuctionHall, a_number_that_is_no_batch_is_not_sold) {
    answer({ARROWS});
    touch("за 1 шт");
    fill_in(1, "7");
    EXPECT_THAT(shown(), Contains("Количество должно быть кратно 3 (не больше 10)"));
}

TEST_F(AuctionHall, pages_of_the_server_give_way_and_come_back) {
    struct Pages : Node, PagesFace {
        void show_auction_page(const std::string& html) override { shown = html; }
        std::string shown;
    };
    auto& pages = tree.root().make<Pages>();
    const std::string page = "<html>Pawn Shop » My items</html>";
    EXPECT_TRUE(window().takes_page(pages, page));
    EXPECT_EQ(window().tab(), AuctionWindow::OWN);
    EXPECT_FALSE(window().takes_page(pages, "<html>a shop</html>"));
    press("Старый вид");
    EXPECT_EQ(pages.shown, page);
    EXPECT_FALSE(window().takes_page(pages, page));
    EXPECT_TRUE(window().is_left_to("", " _bbspawn;sell"));
    window().return_from(pages, "", " _bbspawn;sell");
    EXPECT_TRUE(window().is_open());
    EXPECT_EQ(window().tab(), AuctionWindow::SELL);
}

TEST_F(AuctionHall, a_favourite_on_sale_is_told_with_the_window_closed) {
    window().close();
    window().take_line(std::string("AUC:alert|") + SWORD);
    frame();
    EXPECT_THAT(shown(), Contains(HasSubstr("90к")));
    tap(*window().find_below<AuctionToast>());
    EXPECT_TRUE(window().is_open());
    EXPECT_THAT(shown(), Contains("Tamsin"));
}

}  // namespace
}  // namespace kv
