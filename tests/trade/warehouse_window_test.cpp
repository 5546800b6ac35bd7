/*
 * Shows a warehouse window lists to deposit, to withdraw and to send as freight, then checks which
 * amounts it allows and what it requests. The fixture names the items and finds rows; a test says
 * a list, chooses amounts by row, button or input field, and reads the request with heard. Amounts
 * depend on more than the list: the fee must remain payable, and the bag may have changed since
 * the list came. Each new list replaces the one before, along with its open question.
 */
#include "trade/warehouse_window.h"

#include <gmock/gmock.h>

#include "kit/bag_messages.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;

constexpr std::int32_t POTION = 1060, SWORD = 1;

// The stored name is kept 1000 above obj, so a request shows which of the two was used: object 2
// is 1002 in the warehouse.
StoredItem stored(std::int32_t obj, std::int32_t id, std::int32_t count) {
    StoredItem item;
    item.obj = obj, item.id = id, item.count = count, item.stored_obj = obj + 1000;
    return item;
}

struct Warehouse : WindowTest<WarehouseWindow> {
    Warehouse() {
        files.write("data/items.json", R"({"57": {"name": "Серебро", "type": "etc"},
            "1060": {"name": "Зелье", "type": "etc"}, "1": {"name": "Меч", "type": "weapon"}})");
    }
    // Rows count from 0 in the order of the list said last. The cast is unchecked, so each row
    // must be a button.
    Button& row(int number) {
        const auto& rows = window().find_below<List>()->rows.children();
        return static_cast<Button&>(*rows.at(static_cast<std::size_t>(number)));
    }
    WorldFiles files{TestSession::files};
};

TEST_F(Warehouse, money_that_is_stored_cannot_pay_for_it) {
    // Potions are row 0 and money row 1. The fee for both is 60, so of 5000 at most 4940 can be
    // stored.
    say(DepositList{{1, 5000, {stored(2, POTION, 20), stored(1, MONEY, 5000)}}});
    fill_in(0, "3");
    press("Все");  // the last one
    EXPECT_THAT(shown(), Contains("Кеста: 5 000   Оплата: 60"));
    EXPECT_FALSE(button("Положить")->disabled());
    // 4941 + 60 = 5001, one more than he has; the minus button brings it back to 4940.
    fill_in(1, "4941");
    EXPECT_TRUE(button("Положить")->disabled()) << "one too many";
    press("−");
    press("Положить");
    const auto requests = heard<DepositRequest>();
    ASSERT_EQ(requests.size(), 1);
    EXPECT_EQ(requests[0].items, (std::vector<ItemCount>{{2, 3}, {1, 4940}}));
}

TEST_F(Warehouse, stores_nothing_of_what_is_not_there) {
    // A count of 0 or less must give no amount by any way in: the row, the plus button or the
    // input field.
    for (const std::int32_t count : {0, -1}) {
        say(DepositList{{1, 5000, {stored(1, MONEY, count)}}});
        row(0).press();
        press("+");
        fill_in(0, "1");
        EXPECT_TRUE(button("Положить")->disabled()) << count;
    }
}

TEST_F(Warehouse, stores_nothing_that_was_put_on_meanwhile) {
    const auto store_all = [this](bool worn_at_first, bool worn_then) {
        const auto bag = [](bool worn) {
            return ItemList{{{.obj = 1, .id = SWORD, .equipped = worn}, {.obj = 2, .id = POTION}}};
        };
        // The bag is told before the list, so the window can know what was worn when the list
        // came.
        say(bag(worn_at_first));
        say(DepositList{{1, 5000, {stored(1, SWORD, 1), stored(2, POTION, 1)}}});
        row(0).press();
        row(1).press();
        say(bag(worn_then));
        press("Положить");
        // Nothing sent is a possible outcome too, and requests[0] may not be read then.
        const auto requests = heard<DepositRequest>();
        return requests.empty() ? std::vector<ItemCount>{} : requests[0].items;
    };
    // The sword was put on after the list came, so it is left out and the potion goes alone.
    EXPECT_EQ(store_all(false, true), (std::vector<ItemCount>{{2, 1}}));
    // Worn from the start and listed all the same, it stays in the request. What counts is the
    // change since the list, not the wearing.
    EXPECT_EQ(store_all(true, true), (std::vector<ItemCount>{{1, 1}, {2, 1}}))
        << "this server takes what is worn, or would not list it";
}

TEST_F(Warehouse, fetches_by_the_names_of_the_warehouse) {
    say(WithdrawalList{{4, 0, {stored(1, SWORD, 1), stored(2, POTION, 20)}}});
    EXPECT_THAT(shown(), Contains("Фрахт: забрать"));
    // The single sword is taken at once; the stack of potions asks how many.
    row(0).press();
    row(1).press();
    frame();
    fill_in(2, "7");  // after those of the list
    press("OK");
    press("Забрать");
    const auto requests = heard<WithdrawalRequest>();
    ASSERT_EQ(requests.size(), 1);
    // Withdrawals name things by stored_obj, 1001 and 1002, where deposits use obj.
    EXPECT_EQ(requests[0].items, (std::vector<ItemCount>{{1001, 1}, {1002, 7}}));
}

TEST_F(Warehouse, a_question_about_an_older_list_is_gone) {
    say(WithdrawalList{{1, 0, {stored(1, POTION, 20)}}});
    row(0).press();
    frame();
    ASSERT_NE(button("OK"), nullptr);
    // The question about the potions must go with their list, at once and without a frame in
    // between; its OK would otherwise speak of a list that is gone.
    say(DepositList{{1, 5000, {}}});
    EXPECT_EQ(button("OK"), nullptr);
    EXPECT_THAT(shown(), Contains("Пусто"));
}

TEST_F(Warehouse, freight_goes_to_whom_the_player_has_chosen) {
    FreightReceivers receivers{{{72, "Boris"}}};
    // Anna0 to Anna19 are receivers 100 to 119, enough to make the list a long one.
    for (int i = 0; i < 20; ++i)
        receivers.receivers.push_back({100 + i, "Anna" + std::to_string(i)});
    say(receivers);
    say(receivers);  // he has pressed twice
    picture("freight_receivers");
    press("Anna19");
    EXPECT_EQ(heard<FreightListRequest>().at(0).receiver, 119);
    // One choice ends both copies of the question; a second one left open would still show Boris.
    EXPECT_EQ(button("Boris"), nullptr);
    // The list names receiver 72, though 119 was asked for. The request must follow the list it
    // was filled in from.
    FreightList list{.receiver = 72, .money = 5000, .items = {{stored(1, MONEY, 5000)}}};
    say(list);
    press("Все");
    press("Отправить");
    const auto requests = heard<FreightRequest>();
    ASSERT_EQ(requests.size(), 1);
    EXPECT_EQ(requests[0].receiver, 72);
    // All of the 5000 means 4000 here, as 1000 is held back for the fee.
    EXPECT_EQ(requests[0].items, (std::vector<ItemCount>{{1, 4000}}));
    say(FreightReceivers{});
    picture("freight_nobody");
}

TEST_F(Warehouse, looks_like_this) {
    // The largest 32-bit number, for the width of a row. What he can pay with is the 12 500 of the
    // list.
    std::vector<StoredItem> items{stored(1, MONEY, 2'147'483'647)};
    for (int i = 0; i < 30; ++i)
        items.push_back(stored(10 + i, i % 3 ? 1060 + i : 1 + i * 37, 1 + i % 4 * 1500));
    items[1].enchant = 12;
    say(DepositList{{2, 12'500, items}});
    fill_in(2, "2");
    picture("warehouse_deposit");
    // All his money goes into the deposit and nothing is left for the fee, so the picture shows
    // the refusal.
    fill_in(0, "12500");
    picture("warehouse_too_much");
    row(0).press();
    frame();
    picture("warehouse_count");
}

}  // namespace
}  // namespace kv
