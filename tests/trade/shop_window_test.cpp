/*
 * Drives the shop window as a player would: buy and sell lists arrive through say(), fill_in() and
 * press() work the number fields and buttons by position and label, and shown() and heard() give
 * the text on screen and the requests sent. Number fields count from 0 in the order of the wares.
 * In a buy list a count of 0 sets no limit, while in a sell list the count is what the player has,
 * and a larger number typed is cut down to it.
 */
#include "trade/shop_window.h"

#include <gmock/gmock.h>

#include "faces/pages.h"
#include "kit/bag_messages.h"
#include "kit/number_field.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

constexpr std::int32_t SWORD = 1, POTION = 1060;

Ware ware(std::int32_t obj, std::int32_t id, std::int32_t count, std::int32_t price) {
    Ware ware;
    ware.obj = obj, ware.id = id, ware.count = count, ware.price = price;
    return ware;
}

struct Shop : WindowTest<ShopWindow> {
    Shop() {
        files.write("data/items.json", R"({"1": {"name": "Короткий меч", "type": "weapon"},
            "1060": {"name": "Зелье", "type": "etc"}})");
    }
    // Built after the base class and before the constructor body that writes through it.
    // Unqualified, files in this initialiser would name the member itself.
    WorldFiles files{TestSession::files};
};

TEST_F(Shop, buys_what_the_money_allows) {
    say(BuyList{{100, 7, {ware(0, SWORD, 0, 100), ware(0, POTION, 0, 30)}}});
    EXPECT_TRUE(button("Купить")->disabled()) << "nothing is chosen";
    fill_in(1, "4");
    EXPECT_TRUE(button("Купить")->disabled()) << "120 of 100";
    EXPECT_THAT(shown(), testing::Contains("Итого: 120"));
    // Both rows get the largest 32-bit number: 2147483647 × (100 + 30) = 279 172 874 110, so the
    // total has to be kept in 64 bits.
    fill_in(1, "2147483647");
    fill_in(0, "2147483647");
    EXPECT_THAT(shown(), testing::Contains("Итого: 279 172 874 110"));
    EXPECT_TRUE(button("Купить")->disabled());
    press("Сброс");
    press("+");  // the last one
    press("Купить");
    const auto requests = heard<BuyRequest>();
    ASSERT_EQ(requests.size(), 1);
    EXPECT_EQ(requests[0].list, 7);
    EXPECT_EQ(requests[0].lines, (std::vector<BuyRequest::Line>{{POTION, 1}}));
    EXPECT_FALSE(window().is_open());
}

struct NpcPage : WindowModule {
    static constexpr std::string_view MODULE = PagesFace::NPC_DIALOG;
    NpcPage() : WindowModule("Anna") {}
};

TEST(ShopOfSomebody, who_has_bought_can_go_on_talking) {
    TestSession session;
    session.tree.root().make<OwnCharacter>();
    session.enter_world();
    auto& root = session.open<UiRoot>(modules_of<ShopWindow, NpcPage>());
    auto& page = *module<NpcPage>(root);
    page.open();
    session.say(BuyList{{100, 7, {ware(0, SWORD, 0, 100)}}});
    EXPECT_TRUE(page.is_open());
    // True means that the step back was taken by somebody; as the page stays open, it was not the
    // page.
    EXPECT_TRUE(root.on_go_back());
    EXPECT_TRUE(page.is_open()) << "the list lies above it";
}

// Without its first digits a number is another one.
TEST_F(Shop, shows_every_digit_of_an_amount) {
    for (const std::int32_t count : {900, 1'500'000, INT32_MAX}) {
        say(SellList{{100, 7, {ware(12, POTION, count, 1)}}});
        press("Все");
        // A frame passes before the field is measured. The room for the digits is its width less
        // the margins of its box.
        frame();
        auto& field = *window().find_below<NumberField>();
        EXPECT_EQ(field.text(), std::to_string(count));
        EXPECT_LE(ui.fonts().width(field.text(), field.style(Measure::font_size)),
                  field.size().x - (*field.style(Box::normal))->margins.sum().x);
    }
}

TEST_F(Shop, sells_no_more_than_there_is) {
    say(SellList{{100, 7, {ware(11, SWORD, 1, 50), ware(12, POTION, 20, 15)}}});
    // 500 is cut to the 20 that are there, and 20 × 15 = 300.
    fill_in(1, "500");
    EXPECT_THAT(shown(), testing::Contains("Итого: 300"));
    press("Продать");
    const auto requests = heard<SellRequest>();
    ASSERT_EQ(requests.size(), 1);
    EXPECT_EQ(requests[0].lines, (std::vector<SellRequest::Line>{{12, POTION, 20}}));
}

TEST_F(Shop, sells_what_is_left_of_it) {
    // Sends the whole bag anew, so a second call replaces the count of the first.
    const auto own = [this](std::int32_t potions) {
        say(ItemList{{{.obj = 11, .id = SWORD}, {.obj = 12, .id = POTION, .count = potions}}});
    };
    own(20);
    say(SellList{{100, 7, {ware(11, SWORD, 1, 50), ware(12, POTION, 20, 15)}}});
    fill_in(0, "1");
    fill_in(1, "20");
    own(19);  // one was drunk
    say(ItemUpdate{{{ItemUpdate::Entry::REMOVED, {.obj = 11}}}});
    // The request follows the bag as it is at the press: 19 of the 20 potions are left, and the
    // removed sword drops out of the lines.
    press("Продать");
    EXPECT_EQ(heard<SellRequest>().at(0).lines, (std::vector<SellRequest::Line>{{12, POTION, 19}}));
}

TEST_F(Shop, sells_nothing_of_what_is_not_there) {
    say(SellList{{100, 7, {ware(11, SWORD, 0, 50)}}});
    // A 0 in a sell list means that there is nothing to add, so the button has to stay disabled.
    press("+");
    EXPECT_TRUE(button("Продать")->disabled());
}

TEST_F(Shop, a_new_list_replaces_the_one_before_with_all_that_was_chosen) {
    std::vector<Ware> wares(300, ware(0, POTION, 0, 1));
    say(BuyList{{100, 1, wares}});
    press("+");
    say(SellList{{100, 0, {}}});
    // Leaves time for rows of the 300 that might still be waiting to be built.
    advance(200);
    EXPECT_THAT(shown(), testing::Contains("Нечего продать"));
    EXPECT_EQ(button("+"), nullptr) << "no row of the long list comes late";
    EXPECT_TRUE(button("Продать")->disabled());
}

TEST_F(Shop, looks_like_this) {
    std::vector<Ware> wares;
    for (int i = 0; i < 30; ++i)
        wares.push_back(ware(100 + i, i % 3 ? 1060 + i : 1 + i * 37, 1 + i % 4 * 1500,
                             i == 1 ? 2'000'000'000 : 12 + i * i * 350));
    wares[2].enchant = 7;
    say(BuyList{{2'147'483'647, 1, wares}});
    // Twice 2'000'000'000 makes a total of 4'000'000'000, beyond the money above and beyond 32
    // bits.
    fill_in(1, "2");
    picture("shop_buy");
    say(SellList{{12'500, 0, wares}});
    fill_in(1, "2");
    picture("shop_sell");
    say(BuyList{{12'500, 0, {}}});
    picture("shop_empty");
}

}  // namespace
}  // namespace kv
