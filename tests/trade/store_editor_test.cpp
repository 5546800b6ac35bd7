/*
 * Sets up the player's own store, for selling, buying or making things, and checks what is sent
 * when it opens. A setup message fills the window, offer() puts an item on the list with its
 * numbers, and the first press of the opening button leads to a page with the total; a second
 * press there sends the store. When selling, the lines are brought into step with the bag at both
 * presses, and a price that looks like a mistake holds the second one back for three seconds.
 */
#include "trade/store_editor.h"

#include <gmock/gmock.h>

#include "kit/bag_messages.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::Not;

constexpr std::int32_t SWORD = 1, POTION = 1060;

struct StoreSetup : WindowTest<StoreEditor> {
    StoreSetup() {
        files.write("data/items.json", R"({"1": {"name": "Короткий меч", "type": "weapon"},
            "1060": {"name": "Зелье", "type": "etc"}})");
        // Recipe 7 makes the sword; its 40 and 60 turn up on the page as MP and chance.
        files.write("data/recipes.json", R"({"7": [0, 1, 1, 40, 60, 0, 2, []]})");
    }
    void set_up_selling(bool all_at_once = false) {
        say(SellingSetup{all_at_once,
                         100,
                         {{{{.obj = 11, .id = SWORD, .usual = 1000}}},
                          {{{.obj = 12, .id = POTION, .count = 50, .usual = 10}}}},
                         {}});
        frame();
    }
    // Takes the numbers in the order of the fields: amount and price for goods, the price alone
    // for a recipe.
    void offer(const char* item, std::initializer_list<const char*> values) {
        press(item);
        for (int field = 1; const char* value : values) fill_in(field++, value);  // 0 is the sign
        press("Выставить");
    }
    WorldFiles files{TestSession::files};
};

TEST_F(StoreSetup, sells_what_was_chosen) {
    set_up_selling();
    offer("Зелье", {"30", "12"});
    EXPECT_THAT(shown(), Contains("Цена: 12   кол-во: 30"));
    EXPECT_THAT(shown(), Not(Contains("Базовая цена: 10"))) << "it can be there once";
    // The spaces around the text are cut off before it is sent.
    fill_in(0, "  Зелья!  ");
    press("Открыть лавку");
    EXPECT_THAT(shown(), Contains("Вы получите за всё: 360 vaded"));
    press("Открыть лавку");
    EXPECT_EQ(heard<SellingText>().at(0).text, "Зелья!");
    EXPECT_FALSE(window().is_open());
}

TEST_F(StoreSetup, sells_only_what_is_still_in_the_bag) {
    const ItemRecord sword{.obj = 11, .id = SWORD};
    // Sends the new count of the pile, not the difference.
    const auto drink_down_to = [this](std::int32_t left) {
        say(ItemUpdate{{{ItemUpdate::Entry::CHANGED, {.obj = 12, .id = POTION, .count = left}}}});
    };
    say(ItemList{{sword, {.obj = 12, .id = POTION, .count = 50}}});
    set_up_selling();
    offer("Короткий меч", {"1", "1000"});
    offer("Зелье", {"50", "10"});
    // One potion is gone before the first press, so the total is 1000 + 49 × 10 = 1 490.
    drink_down_to(49);
    press("Открыть лавку");
    EXPECT_THAT(shown(), Contains("Вы получите за всё: 1 490 vaded"));
    // The bag changes again while the total is on screen, and the lines sent must follow it: 48
    // potions and no sword.
    drink_down_to(48);
    say(ItemUpdate{{{ItemUpdate::Entry::REMOVED, sword}}});
    press("Открыть лавку");
    const auto stores = heard<OpenSelling>();
    ASSERT_EQ(stores.size(), 1);
    EXPECT_EQ(stores[0].lines, (std::vector<OpenSelling::Line>{{12, 48, 10}}));
}

TEST_F(StoreSetup, keys_lead_from_the_amount_to_the_price) {
    set_up_selling();
    press("Зелье");
    // Typed with no field chosen: pressing the item has already put the cursor into the amount.
    type("3");
    // TestUi::press takes a key, whereas the plain press takes the label of a button.
    TestUi::press(Key::tab);
    type("500");
    press("Выставить");
    EXPECT_THAT(shown(), Contains("Цена: 500   кол-во: 3"));
}

TEST_F(StoreSetup, a_price_like_a_mistake_takes_three_seconds) {
    set_up_selling();
    // 999 is just below the 1000 that the setup calls usual, which is enough for a warning when
    // selling.
    offer("Короткий меч", {"1", "999"});
    // The setup came with all_at_once false; this turns it on for the request checked below.
    press("Оптом");
    press("Открыть лавку");
    EXPECT_THAT(shown(), Contains("Цена намного ниже обычной (ориентир 1 000 за шт.)"));
    EXPECT_THAT(shown(), Contains("Открыть лавку (3)"));
    advance(2900);
    ASSERT_THAT(shown(), Contains("Открыть лавку (1)"));
    // button() looks for the label as it is before the number is put in, shown() gives the
    // finished text.
    EXPECT_TRUE(button("Открыть лавку (%d)")->disabled());
    advance(200);
    press("Всё равно открыть");
    const auto stores = heard<OpenSelling>();
    ASSERT_EQ(stores.size(), 1);
    EXPECT_TRUE(stores[0].all_at_once);
    EXPECT_EQ(stores[0].lines, (std::vector<OpenSelling::Line>{{11, 1, 999}}));
}

TEST_F(StoreSetup, nothing_opens_that_the_player_has_not_seen) {
    set_up_selling();
    offer("Зелье", {"30", "12"});
    press("Открыть лавку");
    // A new setup while the total is on screen drops what was chosen and leads back to the first
    // page, so the next press has nothing to send.
    set_up_selling();
    EXPECT_THAT(shown(), Not(Contains("Проверьте лавку")));
    EXPECT_THAT(shown(), Contains("Коснитесь предмета слева"));
    press("Открыть лавку");
    EXPECT_TRUE(heard<OpenSelling>().empty());
}

TEST_F(StoreSetup, buys_and_makes_things_too) {
    say(BuyingSetup{500, {{{.id = POTION, .count = 9, .usual = 10}}}, {}});
    // The amount is not bound by the 9 in the setup: 100 × 6 = 600. A price below the usual 10
    // causes no delay when buying.
    offer("Зелье", {"100", "6"});
    press("Открыть лавку");
    EXPECT_THAT(shown(), Contains("Вы заплатите за всё: 600 vaded"));
    press("Открыть лавку");
    EXPECT_EQ(heard<OpenBuying>().at(0).lines,
              (std::vector<OpenBuying::Line>{{POTION, 0, 100, 6}}));

    say(WorkshopSetup{{{{.recipe = 7}}}, {}});
    EXPECT_THAT(shown(), Contains("MP 40   шанс 60%"));
    offer("Короткий меч", {"250"});
    press("Открыть лавку");
    EXPECT_EQ(heard<OpenWorkshop>().at(0).lines, (std::vector<OpenWorkshop::Line>{{7, 250}}));
}

TEST_F(StoreSetup, looks_like_this) {
    SellingSetup setup{.money = 12'500};
    for (int i = 0; i < 30; ++i)
        setup.offers.push_back({{{.obj = i,
                                  .id = i % 3 ? 1060 + i : 1 + i * 37,
                                  .count = i % 4 ? 1 : 1500,
                                  .usual = 12 + i * i * 350}}});
    for (int i = 3; i < 8; ++i) {
        StoreLine line = setup.offers[i];
        line.price = i == 4 ? 1 : 2'000'000;
        setup.lines.push_back({{line}});
    }
    say(setup);
    picture("store_setup");
    press("Открыть лавку");
    picture("store_check");
    advance(3100);
    press("Всё равно открыть");
    say(WorkshopSetup{});
    picture("store_setup_empty");
}

}  // namespace
}  // namespace kv
