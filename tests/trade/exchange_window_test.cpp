/*
 * Plays the server and the player against the exchange window: lists arrive page by page, coins
 * come into the bag, and taps, typed amounts and presses lead to an ExchangeRequest. The fixture
 * sets up a few item names and 100 coins, and the tests read the shown texts or the requests.
 * Several follow what happens to the chosen offer when a list is sent again, changed or replaced.
 */
#include "trade/exchange_window.h"

#include <gmock/gmock.h>

#include "items/inventory_window.h"
#include "kit/bag_messages.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

constexpr std::int32_t COIN = 4037, POTION = 1060, SWORD = 1, FAME = -300;

Exchange exchange(std::int32_t id, std::vector<Exchange::Product> products,
                  std::vector<Exchange::Ingredient> ingredients) {
    // The marks follow from the id, so a request can be traced to its offer: exchange 1 has 101
    // and 201.
    return {id, id + 100, id + 200, std::move(products), std::move(ingredients)};
}
Exchange::Product gives(std::int32_t item, std::int32_t count = 1, std::uint32_t body = 0) {
    return {{item}, body, 5, count, 0};
}
Exchange::Ingredient takes(std::int32_t item, std::int32_t count) { return {{item}, 5, count, 0}; }

struct ExchangeOffers : WindowTest<ExchangeWindow, InventoryWindow> {
    ExchangeOffers() {
        files.write("data/items.json", R"({"1": {"name": "Короткий меч", "type": "weapon"},
            "1060": {"name": "Зелье", "type": "etc"}, "4037": {"name": "Монета", "type": "etc"}})");
        own(100);
    }
    void own(std::int32_t coins) {
        say(ItemList{{{.obj = 1, .id = COIN, .count = coins, .type2 = 5}}});
        frame();
    }
    void choose(std::size_t row) {
        tap(static_cast<Control&>(*window().find_below<List>()->rows.children().at(row)));
        frame();
    }
    const std::vector<Exchange> all{exchange(1, {gives(POTION, 5)}, {takes(COIN, 3)}),
                                    exchange(2, {gives(SWORD, 1, 0x80)}, {}),
                                    exchange(3, {gives(COIN)}, {takes(FAME, 500)})};
    WorldFiles files{TestSession::files};
};

TEST_F(ExchangeOffers, sends_what_the_player_sees) {
    say(ExchangePage{.list = 7, .number = 1, .exchanges = {all[0]}});
    EXPECT_FALSE(window().is_open()) << "the rest is on its way";
    say(ExchangePage{.list = 7, .number = 2, .last = true, .exchanges = {all[1]}});
    // 100 coins at 3 each: 33 times, with one coin left over.
    EXPECT_THAT(shown(), Contains("Хватает на 33"));
    // Not marked as last, so the window goes on with list 7, where the press takes 33 exchanges of
    // 5 potions, 165 in all.
    say(ExchangePage{.list = 8, .number = 1, .exchanges = {all[2]}});
    press("Макс");
    EXPECT_THAT(shown(), Contains("x165"));
    press("Обменять");
    const auto requests = heard<ExchangeRequest>();
    ASSERT_EQ(requests.size(), 1);
    EXPECT_EQ(requests[0].list, 7) << "not the one that is still coming";
    EXPECT_EQ(requests[0].exchange, 1);
    EXPECT_EQ(requests[0].amount, 33);
    EXPECT_EQ(requests[0].mark_a, 101);
    EXPECT_EQ(requests[0].mark_b, 201);

    EXPECT_TRUE(button("Обменять")->disabled()) << "until there is an answer";
    // A new bag counts as the answer and ends the waiting; the button stays off now because one
    // coin is short of the three needed.
    own(1);
    EXPECT_THAT(shown(), Contains("Не хватает предметов"));
    EXPECT_TRUE(button("Обменять")->disabled());
    own(99);
    EXPECT_FALSE(button("Обменять")->disabled());
}

TEST_F(ExchangeOffers, amounts_have_an_end) {
    say(ExchangePage{.list = 7, .last = true, .exchanges = all});
    fill_in(1, "2147483647");
    // 999 999 exchanges of 5: the amount is capped there, whatever the coins in the bag allow.
    EXPECT_THAT(shown(), Contains("x4 999 995"));
    fill_in(1, "");
    EXPECT_THAT(shown(), Contains("x5"));
    fill_in(1, "0");
    press("+1");
    EXPECT_THAT(shown(), Contains("x10")) << "nobody exchanges nothing, so 0 was one";
    choose(1);
    EXPECT_THAT(shown(), Contains("Хватает на 100")) << "it is worn";
    EXPECT_THAT(shown(), Contains("ничего"));
}

TEST_F(ExchangeOffers, the_same_list_again_keeps_the_place) {
    say(ExchangePage{.list = 7, .last = true, .exchanges = all});
    // Found by the name of what is given, whatever the case and the space at the end. The potion
    // costs coins, yet it is left out.
    fill_in(0, "МОНЕ ");
    advance(200);
    EXPECT_THAT(shown(), Not(Contains("Зелье x5")));
    choose(0);
    fill_in(1, "4");
    say(ExchangePage{.list = 7, .last = true, .exchanges = {all[2], all[0]}});
    // Still the chosen offer with the amount 4, though the list has a new order: 4 times 500.
    EXPECT_THAT(shown(), Contains("x2 000"));
    EXPECT_THAT(shown(), Not(Contains("Зелье x5")));
    say(ExchangePage{.list = 7, .last = true, .exchanges = {all[0]}});
    EXPECT_THAT(shown(), Contains("Ничего не найдено"));
    EXPECT_TRUE(button("Обменять")->disabled()) << "what he had chosen is gone";
}

TEST_F(ExchangeOffers, what_differs_in_its_marks_alone_is_another_offer) {
    std::vector<Exchange> alike{all[0], all[0]};
    // Same id and contents, but the first now has mark 10 and the second keeps 101.
    alike[0].mark_a = 10;
    say(ExchangePage{.list = 7, .last = true, .exchanges = alike});
    choose(1);
    for (const auto& now : {alike, {alike[0]}})
        say(ExchangePage{.list = 7, .last = true, .exchanges = now});
    EXPECT_TRUE(button("Обменять")->disabled()) << "what he had chosen is gone";
    choose(0);
    // The order is turned round, so the row that was tapped now holds mark 101; the request has to
    // follow the offer and not the row.
    say(ExchangePage{.list = 7, .last = true, .exchanges = {alike[1], alike[0]}});
    press("Обменять");
    EXPECT_EQ(heard<ExchangeRequest>().at(0).mark_a, 10);
}

TEST_F(ExchangeOffers, another_list_in_the_open_window_offers_nothing_by_itself) {
    say(ExchangePage{.list = 7, .last = true, .exchanges = {all[1]}});
    // A list that opens the window has an offer chosen without a tap.
    EXPECT_FALSE(button("Обменять")->disabled());
    for (int twice = 0; twice < 2; ++twice) {
        say(ExchangePage{.list = 9, .last = true, .exchanges = all});
        EXPECT_TRUE(button("Обменять")->disabled()) << "that press was meant for the other list";
    }
    choose(0);
    EXPECT_THAT(shown(), Contains("Хватает на 33"));
}

TEST_F(ExchangeOffers, looks_like_this) {
    std::vector<Exchange> many;
    for (int i = 0; i < 1000; ++i)
        many.push_back(exchange(i + 1, {gives(i % 3 ? 1060 + i : 1 + i, i % 4 ? 1 : 250)},
                                {takes(COIN, i * 3), takes(57, 20'000 * i)}));
    many[0].products.push_back(gives(177, 1, 0x4000));
    many[0].products[0].id = 2381;
    many[0].products[1].enchant = 4;
    // Ten pages of 100: page 3 holds offers 200 to 299, counted from 0. Just the tenth is last, so
    // the window gets all 1000 at once.
    for (int page = 1; page <= 10; ++page)
        say(ExchangePage{
            .list = 7,
            .number = page,
            .last = page == 10,
            .exchanges = {many.begin() + (page - 1) * 100, many.begin() + page * 100}});
    advance(200);
    picture("exchange");
    EXPECT_THAT(shown(), Contains(HasSubstr("1000 поз.")));
    say(ExchangePage{.list = 8, .last = true, .exchanges = {}});
    picture("exchange_empty");
    EXPECT_THAT(shown(), Contains("Список пуст"));
}

}  // namespace
}  // namespace kv
