/*
 * Visits the stores of other players. SellingStore and BuyingStore messages open the visit window,
 * Workshop opens a window of its own, and opening one closes the other. Amounts typed are cut to
 * what can change hands before they are summed or sent. The workshop also goes by the bag that
 * own() sends, to tell whether materials and money suffice.
 */
#include "trade/store_visit.h"

#include <gmock/gmock.h>

#include "items/inventory_window.h"
#include "kit/bag_messages.h"
#include "support/window_test.h"
#include "support/world_files.h"
#include "trade/workshop_window.h"

namespace kv {
namespace {

using testing::Contains;

constexpr std::int32_t SWORD = 1, POTION = 1060, IRON = 11, OWNER = 500;

// window() gives StoreVisit, the first of the three; the workshop has to be looked up in the tree.
struct Stores : WindowTest<StoreVisit, WorkshopWindow, InventoryWindow> {
    Stores() {
        files.write("data/items.json", R"({"1": {"name": "Короткий меч", "type": "weapon"},
            "11": {"name": "Железо", "type": "etc"}, "57": {"name": "Кеста", "type": "etc"},
            "1060": {"name": "Зелье", "type": "etc"}})");
        // Recipe 7 takes five pieces of item 11, the iron, and 40 MP.
        files.write("data/recipes.json", R"({"7": [0, 1, 1, 40, 60, 0, 2, [[11, 5]]]})");
    }
    // Replaces the whole bag, so both numbers have to be given even when one stays the same.
    void own(std::int32_t iron, std::int32_t money) {
        say(ItemList{{{.obj = 1, .id = IRON, .count = iron, .type2 = 5},
                      {.obj = 2, .id = MONEY, .count = money, .type2 = 4}}});
        frame();
    }
    const std::vector<SellingStore::Line> goods{{21, SWORD, 1, 3, 0x80, 900},
                                                {22, POTION, 50, 0, 0, 12}};
    WorldFiles files{TestSession::files};
};

TEST_F(Stores, sell_what_was_chosen) {
    say(SellingStore{OWNER, false, 1000, goods});
    EXPECT_TRUE(button("Купить")->disabled());
    fill_in(1, "500");
    EXPECT_THAT(shown(), Contains("Итого: 600")) << "there are only 50";
    press("Купить");
    const auto bought = heard<StorePurchase>();
    ASSERT_EQ(bought.size(), 1);
    EXPECT_EQ(bought[0].owner, OWNER);
    EXPECT_EQ(bought[0].lines, (std::vector<OpenSelling::Line>{{22, 50, 12}}));
}

TEST_F(Stores, sell_everything_or_nothing) {
    say(SellingStore{OWNER, true, 1000, goods});
    EXPECT_EQ(button("+"), nullptr);
    // 1 × 900 + 50 × 12 = 1 500, and the reset below leaves it so, as nothing can be chosen here.
    EXPECT_THAT(shown(), Contains("Итого: 1 500"));
    press("Сброс");
    press("Купить");
    EXPECT_EQ(heard<StorePurchase>().at(0).lines,
              (std::vector<OpenSelling::Line>{{21, 1, 900}, {22, 50, 12}}));
}

TEST_F(Stores, sell_nothing_of_what_has_run_out) {
    // A count below zero has to be taken as none, just like the 0 beside it.
    say(SellingStore{
        OWNER, false, 1000, {{21, SWORD, -3, 0, 0x80, 900}, {22, POTION, 0, 0, 0, 12}}});
    fill_in(0, "5");
    fill_in(1, "5");
    EXPECT_TRUE(button("Купить")->disabled());
}

TEST_F(Stores, buy_no_more_than_both_have) {
    say(BuyingStore{OWNER, 0, {{0, SWORD, 0, 0, 700, 5}, {32, POTION, 0, 3, 15, 10}}});
    // Field 0 is the potion's: the sword stands before it in the list, but the player has none to
    // sell. The 8 is cut to the 3 he has, though the store wants 10.
    fill_in(0, "8");
    press("Продать");
    EXPECT_EQ(heard<StoreSale>().at(0).lines,
              (std::vector<StoreSale::Line>{{32, POTION, 0, 3, 15}}));
}

TEST_F(Stores, make_things_from_the_players_materials) {
    own(4, 100);
    say(Workshop{OWNER, 40, 100, 100, {{7, 60}}});
    press("Короткий меч");
    EXPECT_THAT(shown(), Contains("Не хватает материалов: Железо (4 / 5)"));
    // The materials suffice now, but 59 is one short of the price of 60.
    own(5, 59);
    EXPECT_THAT(shown(), Contains("Не хватает vaded"));
    own(5, 60);
    press("Создать");
    EXPECT_TRUE(button("Создать")->disabled()) << "until the answer";
    const auto orders = heard<WorkshopOrder>();
    ASSERT_EQ(orders.size(), 1);
    EXPECT_EQ(orders[0].owner, OWNER);
    EXPECT_EQ(orders[0].price, 60);
    // Result 0 is a failure. The answer also brings the current mana and lets the button be
    // pressed again.
    say(WorkshopAnswer{7, 100, 100, 0});
    frame();
    EXPECT_THAT(shown(), Contains("Не удалось создать Короткий меч (см. сообщения в чате)"));
    press("Создать");
    // No answer comes this time, and the button must not stay disabled for good.
    advance(5100);
    EXPECT_FALSE(button("Создать")->disabled());
    // The late answer still sets the mana: 39, one less than the recipe takes.
    say(WorkshopAnswer{7, 39, 100, 1});
    frame();
    EXPECT_THAT(shown(), Contains("Не хватает MP")) << "that came too late to be a result";
}

TEST_F(Stores, are_looked_into_one_at_a_time) {
    const auto& workshop = *tree.root().find_below<WorkshopWindow>();
    say(SellingStore{OWNER, false, 1000, goods});
    say(Workshop{OWNER + 1, 40, 100, 100, {{7, 60}}});
    EXPECT_FALSE(window().is_open());
    EXPECT_TRUE(workshop.is_open());
    say(BuyingStore{OWNER, 0, {}});
    EXPECT_TRUE(window().is_open());
    EXPECT_FALSE(workshop.is_open());
}

TEST_F(Stores, sell_nothing_to_who_meant_another_one) {
    const SellingStore dear{OWNER + 1, true, 2'000'000'000, {{31, SWORD, 1, 0, 0x80, 899'000'000}}};
    say(SellingStore{OWNER, false, 1000, goods});
    fill_in(1, "5");
    advance(1000);
    // The finger goes down on the cheap store and comes up on the dear one, so a press meant for
    // the first must not pay 899 000 000 at the second.
    down(button("Купить")->screen_rect().centre());
    say(dear);
    frame();
    up();
    say(dear);  // some servers say it twice
    advance(600);
    EXPECT_THAT(shown(), Contains("Итого: 0"));
    picture("store_of_another");
    // This press brings the total into view and sends nothing; the next one buys.
    press("Купить");
    EXPECT_TRUE(heard<StorePurchase>().empty());
    EXPECT_THAT(shown(), Contains("Итого: 899 000 000")) << "what the next press pays";
    press("Купить");
    EXPECT_EQ(heard<StorePurchase>().size(), 1);
}

TEST_F(Stores, look_like_this) {
    std::vector<SellingStore::Line> many;
    for (int i = 0; i < 30; ++i)
        many.push_back({i, i % 3 ? 1060 + i : 1 + i * 37, i % 4 ? 1 : 1500,
                        static_cast<std::uint16_t>(i % 5), 0, 12 + i * i * 350'000});
    say(SellingStore{OWNER, false, 12'500, many});
    picture("store_sells");
    say(SellingStore{OWNER, true, 12'500, many});
    picture("store_sells_all");
    say(BuyingStore{OWNER, 0, {{0, SWORD, 0, 0, 700, 5}, {32, POTION, 0, 3, 15, 10}}});
    picture("store_buys");
    say(BuyingStore{OWNER, 0, {}});
    picture("store_empty");
    EXPECT_THAT(shown(), Contains("Пусто"));
    window().close();
    // The recipes written by the fixture hold number 7 alone, so 1 to 3 are lines without a known
    // recipe.
    say(Workshop{OWNER, 40, 100, 100, {{1, 60}, {2, 2'000'000}, {3, 5}, {7, 90}}});
    picture("workshop");
    auto& list = *tree.root().find_below<WorkshopWindow>()->find_below<List>();
    tap(static_cast<Control&>(*list.rows.children().at(0)));
    picture("workshop_one");
}

}  // namespace
}  // namespace kv
