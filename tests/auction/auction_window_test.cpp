/*
 * Drives the auction window as a player and a server would: fixtures set up items, money and
 * settings, tests tap and type, and server lines starting with AUC: are handed to take_line. What
 * comes of it is read from the labels on the screen and from the bypass commands that were sent.
 * Order matters, since the window asks for its lists after some time and takes up lines in frames,
 * so time is advanced before an answer and a frame is run after it. The seller's fixture builds on
 * the buyer's and adds a bag and the server's word on what may be sold.
 */
#include "auction/auction_window.h"

#include <gmock/gmock.h>

#include "auction/order_form.h"
#include "auction/order_sheet.h"
#include "auction/package_sale.h"
#include "auction/toast.h"
#include "core/game_data.h"
#include "core/tables.h"
#include "engine/ui/slider.h"
#include "faces/pages.h"
#include "items/inventory_window.h"
#include "kit/bag_messages.h"
#include "kit/ui_features.h"
#include "net/world_messages.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::IsSupersetOf;
using testing::Not;

struct AuctionHall : WindowTest<AuctionWindow, InventoryWindow> {
    // The table of items is written and the features are switched on before the window opens. The
    // settings line ends in wt_tax=5, from which the tests expect five percent off what a seller
    // gets: 900 becomes 855. Tests of the plain auction send a settings line without that tail.
    AuctionHall() {
        WorldFiles(tree.service<Files>()).write("data/items.json", R"({"17": {"name": "Стрела"},
            "48": {"name": "Палаш", "grade": "c"}, "57": {"name": "Кеста"}})");
        core.config.build.meta_extensions = true;
        tree.service<UiFeatures>().parse("FEATURES:auction=1");
        say(ItemList{{{.obj = 5, .id = MONEY, .count = 3'000'000, .type2 = 4}}});
        window().take_line("AUC:cfg|24|3|C|6|57|57|0,0|0,0|0|0|57,1000|||1|1|wt=1;wt_tax=5");
        tree.service<UiRoot>().open_window("auction");
    }
    // Plays the server for one list: a heading with page 0 of 1 and the number of lots, the lots
    // themselves, then the end. Time passes first so that the window has a question open when the
    // answer comes. An empty vector makes a valid empty list.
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
    // Time passes before the commands are gathered, so one that leaves a little later is counted
    // too. Requests for lists may be among them, which is why tests look for one command and don't
    // compare the whole vector.
    std::vector<std::string> sent() {
        advance(700);
        std::vector<std::string> commands;
        for (const auto& request : heard<BypassRequest>()) commands.push_back(request.command);
        return commands;
    }
};

// The table of items is large: the world would stand still as it begins.
struct ClosedAuction : WindowTest<AuctionWindow> {};
TEST_F(ClosedAuction, needs_no_items_yet) {
    const std::string items = tree.service<GameData>().table_path("items");
    EXPECT_FALSE(tree.service<Tables>().is_read(items));
    tree.service<GameData>().item(57);
    EXPECT_TRUE(tree.service<Tables>().is_read(items));
}

// Read as lot 8, item 17, not enchanted, ten pieces, paid in item 57, at 90 for a batch of three.
// The 1 after the batch lets a part be bought, and the tile then says "за 1 шт" where the sword's
// says "за лот".
constexpr auto ARROWS = "8;17;0;10;57;90;3;1;Rorik;0;0;0;2000000000;0";
constexpr auto SWORD = "7;48;3;1;57;90000;0;0;Tamsin;0;0;0;2000000000;0";

// The number begins at one batch of three, so a single plus makes the 6 in the command, followed
// by the price 90 and the currency 57. A refusal leaves the sheet open for a second try, while
// success closes it, seen by its history button going away.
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
    press("Купить");
    press("Купить");
    window().take_line("AUC:res|buy|ok");
    frame();
    EXPECT_THAT(shown(), Not(Contains("История цен")));
}

// Seven is no multiple of three and is refused, but the whole pile of ten may be taken. It costs
// three batches, 3 × 90 = 270. One minus from ten lands on 6, the multiple below 7, and not on 9:
// 2 × 90 = 180.
TEST_F(AuctionHall, a_number_that_is_no_batch_is_not_sold) {
    answer({ARROWS});
    touch("за 1 шт");
    fill_in(1, "7");
    EXPECT_THAT(shown(), Contains("Количество должно быть кратно 3 (не больше 10)"));
    press("Всё");
    EXPECT_THAT(shown(), Contains("Итого: 10 шт за 270 кест"));
    press("−");
    EXPECT_THAT(shown(), Contains("Итого: 6 шт за 180 кест"));
}

// One piece costs 2 000 000 000, which still fits 32 signed bits; two make 4 000 000 000, which
// doesn't. The complaint comes in place of a purchase and has to go as soon as the number is small
// enough again.
TEST_F(AuctionHall, a_complaint_goes_with_its_reason) {
    constexpr auto COMPLAINT = "Сумма слишком велика - купите меньше";
    answer({"8;17;0;10;48;2000000000;1;1;Rorik;0;0;0;2000000000;0"});
    touch("за 1 шт");
    press("+");
    press("Купить");
    EXPECT_THAT(shown(), Contains(COMPLAINT));
    press("−");
    EXPECT_THAT(shown(), Not(Contains(COMPLAINT)));
}

// The amounts are the largest signed numbers of 32 and 64 bits. Pressing plus makes the sheet
// reckon with them, and the test asks no more than that this ends well. The sheet is closed each
// time so that the next round can reach the tile.
TEST_F(AuctionHall, the_largest_piles_there_are_can_be_looked_at) {
    for (const char* amount : {"2147483647", "9223372036854775807"}) {
        answer({std::string("8;57;0;") + amount + ";17;1;1;1;Rorik;0;0;0;2000000000;0"});
        touch("за 1 шт");
        EXPECT_THAT(shown(), Contains(HasSubstr("Rorik")));
        press("+");
        window().close_sheet();
        frame();
    }
}

// Contents are written as item:enchant:count, so 48:3:1 shows as "+3 Палаш". The question counts
// two kinds of things, not 101 pieces. Cancelling must send nothing, and the purchase carries the
// price that was shown. The second package has a 1 before its contents, which marks it as the
// player's own: its sheet offers to take it back instead.
TEST_F(AuctionHall, a_package_is_bought_as_a_whole) {
    press("Комплекты");
    advance(700);
    window().take_line("AUC:list|pkg|0|1|2");
    window().take_line("AUC:pkg|9;Rorik;500000;0;2000000000;0;48:3:1,17:0:100");
    window().take_line("AUC:pkg|10;Anna;900;0;2000000000;1;17:0:5");
    window().take_line("AUC:end|list");
    frame();
    touch("+3 Палаш, Стрела x100");
    EXPECT_THAT(shown(), IsSupersetOf({"Rorik", "500 000 кест", "Стрела   x100"}));
    picture("auction_package_sheet");
    press("Купить комплект за 500к");
    EXPECT_THAT(shown(), Contains("Купить комплект (2 предм.) за 500 000 кест?\n"
                                  "+3 Палаш, Стрела x100"));
    press("Отмена");
    EXPECT_THAT(sent(), Not(Contains(HasSubstr("auc_pkg_buy"))));
    press("Купить комплект за 500к");
    press("Купить");
    EXPECT_THAT(sent(), Contains("interface?auc_pkg_buy 9 500000"));
    window().take_line("AUC:res|pkg_buy|ok");
    frame();
    EXPECT_EQ(window().sheet(), nullptr) << "it is sold";

    touch("Стрела x5");
    press("Снять с продажи");
    EXPECT_THAT(sent(), Contains("interface?auc_pkg_refund 10"));
}

// The answer to the sword's purchase comes while the arrows' sheet is open. The result names no
// lot, so the window itself must remember which one was ordered; otherwise success would close the
// wrong sheet.
TEST_F(AuctionHall, a_result_belongs_to_the_lot_that_was_bought) {
    answer({ARROWS, SWORD});
    touch("за лот");
    press("Купить");
    press("Купить");
    window().close_sheet();
    frame();
    touch("за 1 шт");
    window().take_line("AUC:res|buy|ok");
    frame();
    EXPECT_THAT(shown(), Contains("История цен"));
}

// The unanswered purchase must outlive both the sheet and the window, or the player could order
// the same lot twice. A sheet opened anew for that lot shows the waiting, and the answer ends the
// waiting but leaves this sheet open, unlike the one the purchase was made from.
TEST_F(AuctionHall, an_order_goes_on_while_the_window_is_closed) {
    answer({SWORD});
    touch("за лот");
    press("Купить");
    press("Купить");
    window().close();
    window().open();
    answer({SWORD});
    touch("за лот");
    EXPECT_THAT(shown(), Contains("Ждём ответа..."));
    window().take_line("AUC:res|buy|ok");
    frame();
    EXPECT_THAT(shown(), Not(Contains("Ждём ответа...")));
    EXPECT_THAT(shown(), Contains("История цен"));
}

// A refusal must end the waiting and leave the button usable, since the second press asks again.
// An end without any rows before it is a full answer too, and is told as no sales.
TEST_F(AuctionHall, a_history_that_nobody_tells_is_not_awaited) {
    answer({ARROWS});
    touch("за 1 шт");
    press("История цен");
    window().take_line("AUC:res|hist|no|1|Архив закрыт");
    frame();
    EXPECT_THAT(shown(), Contains("Архив закрыт"));
    press("История цен");
    window().take_line("AUC:end|hist");
    frame();
    EXPECT_THAT(shown(), Contains("Продаж за 30 дней нет"));
}

// The window takes the auction's own page and turns to the matching tab, but leaves a foreign page
// alone. Once the player asks for the old view, the page is handed back unchanged and not taken
// again, or the two views would fight over it. A sell command brings the window back, on the
// selling tab.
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

// The news may slide in under a finger that was aiming at something else, so a tap right after it
// appears does nothing. The same tap after 400 more opens the window on that lot.
TEST_F(AuctionHall, a_favourite_on_sale_is_told_with_the_window_closed) {
    window().close();
    window().take_line(std::string("AUC:alert|") + SWORD);
    frame();
    EXPECT_THAT(shown(), Contains(HasSubstr("90к")));
    hasty = true;
    tap(*window().find_below<AuctionToast>());
    EXPECT_FALSE(window().is_open()) << "it was meant for what lay there before";
    advance(400);
    picture("auction_toast");
    tap(*window().find_below<AuctionToast>());
    EXPECT_TRUE(window().is_open());
    EXPECT_THAT(shown(), Contains("Tamsin"));
}

// Neither a right click nor a press cut short by the loss of focus may close the sheet: it takes a
// left press and its release. Time passes first so that the sheet has settled before it is tried.
TEST_F(AuctionHall, only_a_tap_beside_a_sheet_closes_it) {
    answer({ARROWS, SWORD});
    touch("за 1 шт");
    frame(400);
    const Vec2 beside{5, 400};
    down(beside, PointerEvent::RIGHT);
    up(PointerEvent::RIGHT);
    down(beside);
    TestEngine::window.input.push(Notice::focus_lost);
    frame();
    EXPECT_TRUE(window().sheet());
    tap(beside);
    frame();
    EXPECT_FALSE(window().sheet());
}

// Phones have no keys, so a number is typed on the program's own.
TEST_F(AuctionHall, a_tap_that_closes_the_keypad_leaves_the_sheet) {
    process.answers.keyboard.present = true;
    answer({ARROWS});
    touch("за 1 шт");
    press("☆ В избранное");
    frame();
    picture("auction_alert");
    const Vec2 beside{5, 400};
    tap(*button("Добавить")->parent()->find_below<NumberField>());
    frame();
    picture("auction_alert_keypad");
    ASSERT_TRUE(button("OK"));
    tap(beside);
    frame();
    EXPECT_FALSE(button("OK"));
    EXPECT_TRUE(window().sheet());
    tap(beside);
    frame();
    EXPECT_FALSE(window().sheet());
}

// The inventory is opened last and so lies above the auction. The tap on the news must still reach
// it, and the lot must be shown.
TEST_F(AuctionHall, news_come_above_other_windows) {
    module<InventoryWindow>(window())->open();
    window().take_line(std::string("AUC:alert|") + SWORD);
    frame();
    tap(*window().find_below<AuctionToast>());
    frame();
    EXPECT_THAT(shown(), Contains("Tamsin"));
}

// A question belongs to the sheet that asked it. Were it left standing over the new sheet, a yes
// would buy the arrows while the player looks at the sword.
TEST_F(AuctionHall, another_sheet_ends_the_question_of_the_one_before) {
    answer({ARROWS, SWORD});
    touch("за 1 шт");
    press("Купить");
    frame();
    EXPECT_THAT(shown(), Contains(HasSubstr("Купить Стрела")));
    window().take_line(std::string("AUC:alert|") + SWORD);
    frame();
    tap(*window().find_below<AuctionToast>());
    frame();
    EXPECT_THAT(shown(), Contains("Tamsin"));
    EXPECT_THAT(shown(), Not(Contains(HasSubstr("Купить Стрела"))));
}

// --- what the player sells ---

struct Seller : AuctionHall {
    // The bag holds fifty arrows and two swords, one of them worn. The server then names object 7
    // as sold whole (sell) and object 6 as sold in parts (sellb), and the worn sword is in neither
    // line. The empty list before it settles the question that the opened window asked.
    Seller() {
        say(ItemList{{{.obj = 5, .id = MONEY, .count = 3'000'000, .type2 = 4},
                      {.obj = 6, .id = 17, .count = 50, .type2 = 5},
                      {.obj = 7, .id = 48, .type2 = 0, .enchant = 3},
                      {.obj = 8, .id = 48, .type2 = 0, .equipped = true}}});
        answer({});
        press("Продать");
        advance(700);
        window().take_line("AUC:sell|7");
        window().take_line("AUC:sellb|6");
        window().take_line("AUC:end|sellable");
        frame();
    }
    // Searches breadth-first for a visible cell with the item. The vector grows while it is
    // walked, so an index is used: push_back may move the storage and would spoil an iterator.
    // Hidden cells are passed over, and a missing item throws, which fails the test with a clear
    // message.
    ItemCell& cell(std::int32_t item) {
        std::vector<Node*> left{&window()};
        for (std::size_t i = 0; i < left.size(); ++i) {
            auto* found = dynamic_cast<ItemCell*>(left[i]);
            if (found && found->shown() && found->shown_item().id == item) return *found;
            for (const auto& child : left[i]->children()) left.push_back(child.get());
        }
        throw std::runtime_error("no such item is shown");
    }
};

// The number starts at the whole fifty, so one minus gives 49. "1,5к" is read as 1500, with a
// comma for the decimal point. 49 × 1500 = 73 500, and less five percent 69 825, shown as 69.8к.
// The command has the price of one piece, not the sum.
TEST_F(Seller, a_part_of_a_pile_comes_on_sale) {
    tap(cell(17));
    press("−");
    fill_in(1, "1,5к");
    EXPECT_THAT(shown(), Contains("= 1 500 (1.5к)"));
    picture("auction_sell");
    press("Выставить за 73.5к - получите 69.8к");
    press("Выставить");
    EXPECT_THAT(sent(), Contains("interface?auc_sellb 6 49 57 1 1500"));
}

// The line that spells out the price sits near the field, so the keypad may not cover the field's
// parent control. Both the selling sheet and the order form are tried, as their price fields stand
// in different places.
TEST_F(Seller, the_keypad_leaves_the_thousands_in_sight) {
    process.answers.keyboard.present = true;
    const auto look = [this](const char* name) {
        const auto& field = *window().sheet()->find_below<PriceField>()->find_below<TextField>();
        tap(field);
        frame();
        picture(name);
        ASSERT_TRUE(button("OK"));
        const Rect pad = button("OK")->parent_control()->screen_rect();
        EXPECT_FALSE(pad.overlaps(field.parent_control()->screen_rect())) << name;
    };
    tap(cell(17));
    look("auction_sell_keypad");
    window().open_sheet<OrderForm>(OrderWish{17});
    frame();
    look("auction_wish_keypad");
}

// The picker and the slider are looked up once and kept as references, so the sheet must hold on
// to both when the bag changes. With 20 left, 70 becomes 20 and 7 stays; with 60 left, 70 becomes
// 60. The slider has to follow in each case.
TEST_F(Seller, no_more_comes_on_sale_than_is_left) {
    const auto own = [this](std::int32_t count) {
        say(ItemList{{{.obj = 6, .id = 17, .count = count, .type2 = 5}}});
        frame();
    };
    tap(cell(17));
    const auto& amount = *window().sheet()->find_below<AmountPicker>();
    const auto& slider = *window().sheet()->find_below<Slider>();
    for (const int count : {20, 60}) {
        own(count);
        for (const char* typed : {"7", "70"}) {
            fill_in(0, typed);
            EXPECT_EQ(amount.value(), std::min(std::stoi(typed), count));
            EXPECT_EQ(slider.value(), amount.value());
        }
        fill_in(0, "7");
        press("Всё");
        EXPECT_EQ(amount.value(), count);
        EXPECT_EQ(slider.value(), count);
    }
}

// Object 7 is the one sword not worn, so one can be handed in for 900 less five percent, 855. Once
// it is put on too, both swords are worn and the open sheet has to notice by itself.
TEST_F(Seller, what_is_put_on_is_not_offered) {
    window().open_sheet<OrderSheet>(
        AuctionOrder{.id = 3, .item = 48, .left = 1, .total = 1, .unit_price = 900});
    frame();
    EXPECT_THAT(shown(), Contains("Сдать 1 шт - получите 855"));
    say(ItemUpdate{{{ItemUpdate::Entry::CHANGED,
                     {.obj = 7, .id = 48, .type2 = 0, .equipped = true, .enchant = 3}}}});
    frame();
    EXPECT_THAT(shown(), IsSupersetOf({"Сдать нечего", "Сдать"}));
}

// The cheapest lot's price is taken over exactly as 1 234, though the button rounds it to 1.23к.
// The buyer wants nine, but one free sword is in the bag, so the offer speaks of one. The offer
// arrives late and must not push the price field away from under the player's finger. The last
// command names order 3, object 7, one piece and the price 900.
TEST_F(Seller, what_others_pay_now_can_be_taken_over) {
    tap(cell(48));
    EXPECT_THAT(sent(), Contains(HasSubstr("auc_hist 48 3")));
    advance(700);
    answer({"9;48;3;1;57;1234;0;0;Rorik;0;0;0;2000000000;0"});
    press("Дешевле всего сейчас: 1.23к");
    EXPECT_THAT(shown(), Contains("= 1 234 (1.23к)"));
    const auto price = [this] { return find_label(window(), "Цена за предмет")->screen_rect(); };
    const Rect before = price();
    window().take_line("AUC:list|orders|0|1|1");
    window().take_line("AUC:order|3;48;0;9;9;900;Tamsin;0;2000000000;0");
    window().take_line("AUC:end|list");
    frame();
    EXPECT_EQ(price(), before) << "an offer moves what he types into";
    picture("auction_offer");
    press("Есть заявка скупки: 900 за шт (купят 1 шт) - Сдать сразу");
    picture("auction_order");
    press("Сдать 1 шт - получите 855");
    press("Сдать");
    EXPECT_THAT(sent(), Contains("interface?auc_order_fill 3 7 1 900"));
}

// A new sellable list replaces the one before and puts the arrows among the things sold whole. The
// cheapest price is for one piece, so it is multiplied: 50 × 90 = 4 500, less five percent 4 275,
// shown cut to 4.27к. Here the command carries the sum and no number of pieces, unlike auc_sellb.
TEST_F(Seller, a_pile_that_goes_as_a_whole_costs_as_much_as_all_its_pieces) {
    window().take_line("AUC:sell|6");
    window().take_line("AUC:end|sellable");
    frame();
    tap(cell(17));
    advance(700);
    answer({"9;17;0;1;57;90;0;0;Rorik;0;0;0;2000000000;0"});
    press("Дешевле всего сейчас: 90");
    press("Выставить за 4.5к - получите 4.27к");
    picture("auction_whole_pile");
    EXPECT_THAT(shown(), Contains(HasSubstr("50 шт за 4 500 кест?")));
    press("Выставить");
    EXPECT_THAT(sent(), Contains("interface?auc_sell 6 57 4500"));
}

// The 17,2 in the settings is the fixed fee of two arrows, and the 5 after it is a percentage: 5
// of a price of 100. Both are told before the sale, while the command holds the bare price.
TEST_F(Seller, the_plain_auction_takes_a_fee_in_advance) {
    window().take_line("AUC:cfg|24|3|C|6|57,17|57|17,2|0,0|5|0|57,1000");
    frame();
    tap(cell(48));
    fill_in(0, "100");
    picture("auction_plain_sale");
    EXPECT_THAT(shown(), Contains(HasSubstr("2 × ")));
    EXPECT_THAT(shown(), Contains(HasSubstr(" + 5 кест (5%)")));
    press("Выставить");
    press("Выставить");
    EXPECT_THAT(sent(), Contains("interface?auc_sell 7 57 100"));
}

TEST_F(Seller, the_largest_pile_there_is_comes_on_sale) {
    say(ItemList{{{.obj = 6, .id = 17, .count = INT32_MAX, .type2 = 5}}});
    tap(cell(17));
    fill_in(1, "1");
    EXPECT_THAT(shown(), Contains(HasSubstr("2 147 483 647 шт")));
}

// All fifty arrows are chosen, then ten leave the bag. The package must shrink to the forty that
// are left before it is sent, as the command would otherwise name more than the player has.
TEST_F(Seller, a_package_holds_no_more_than_there_is_left) {
    press("Комплект");
    tap(cell(17));
    frame();
    say(ItemUpdate{{{ItemUpdate::Entry::CHANGED, {.obj = 6, .id = 17, .count = 40, .type2 = 5}}}});
    press("Далее: цена комплекта");
    fill_in(1, "1000000");
    press("Выставить за 1кк - получите 950к");
    press("Выставить");
    EXPECT_THAT(sent(), Contains("interface?auc_pkg_sell 1000000 6:40"));
}

// For a pile sold whole, the price is for all of it. A price of 1 000 given for one arrow must not
// sell two hundred, so a changed number empties the field and ends the open question. When the
// pile is gone altogether, a fresh price doesn't bring the button back.
TEST_F(Seller, a_price_holds_for_the_number_that_it_was_given_for) {
    const auto own = [this](std::int32_t count) {
        say(ItemList{{{.obj = 6, .id = 17, .count = count, .type2 = 5}}});
        frame();
    };
    window().take_line("AUC:sell|6");  // as a whole, or not at all
    window().take_line("AUC:end|sellable");
    own(1);
    tap(cell(17));
    fill_in(0, "1000");
    press("Выставить за 1к - получите 950");
    own(200);
    picture("auction_other_number");
    EXPECT_THAT(shown(), IsSupersetOf({"У вас: 200 шт", "Введите цену"}));
    EXPECT_TRUE(button("Выставить")->disabled());
    EXPECT_THAT(sent(), Not(Contains(HasSubstr("auc_sell 6"))));
    fill_in(0, "200к");
    say(ItemList{});
    frame();
    EXPECT_TRUE(button("Выставить")->disabled()) << "it is gone";
}

// The sword is removed after it was chosen and after the price was typed. It has to drop out
// alone: the arrows and the price stay, and 6:50 is what is sent.
TEST_F(Seller, what_has_left_the_bag_leaves_its_package) {
    press("Комплект");
    tap(cell(17));
    frame();
    tap(cell(48));
    press("Далее: цена комплекта");
    fill_in(1, "1000000");
    say(ItemUpdate{{{ItemUpdate::Entry::REMOVED, {.obj = 7}}}});
    frame();
    press("Выставить за 1кк - получите 950к");
    press("Выставить");
    EXPECT_THAT(sent(), Contains("interface?auc_pkg_sell 1000000 6:50"));
}

// Field 0 is the number of arrows and field 1 the price, as a single sword needs no number. The
// choice is kept until the server agrees, so the sheet can be opened again meanwhile. Success
// empties the choice at once, even before a frame, and closes that newer sheet as well.
TEST_F(Seller, several_things_are_sold_together) {
    press("Комплект");
    tap(cell(17));
    frame();
    tap(cell(48));
    picture("auction_picks");
    press("Далее: цена комплекта");
    fill_in(0, "20");
    EXPECT_THAT(shown(), Contains("✓ 20"));
    fill_in(1, "1000000");
    picture("auction_package");
    press("Выставить за 1кк - получите 950к");
    press("Выставить");
    EXPECT_THAT(sent(), Contains("interface?auc_pkg_sell 1000000 6:20,7:1"));
    window().close_sheet();
    open_package_sale(window());  // before the server has answered
    window().take_line("AUC:res|pkg_sell|ok");
    EXPECT_TRUE(window().picks.empty());
    frame();
    EXPECT_EQ(window().sheet(), nullptr) << "it is sold";
}

// The result comes with no window open to show it, yet the choice must be emptied, or sold things
// would still be counted as chosen at the next opening.
TEST_F(Seller, a_package_sold_with_the_window_closed_is_no_longer_chosen) {
    press("Комплект");
    tap(cell(17));
    frame();
    window().close();
    window().take_line("AUC:res|pkg_sell|ok");
    window().open_at(AuctionWindow::SELL);
    frame();
    EXPECT_THAT(shown(), Contains("В комплекте: 0 из 8"));
}

// A hundred at 50 000 reserve 5 000 000, more than the 3 000 000 in the bag, and 6 000 000 would
// do. At 5 000 the reserve is 500 000 and fits again. The search takes several frames, so the
// later fields are filled once its label has gone.
TEST_F(Seller, an_order_reserves_its_money) {
    press("Заявка скупки");
    fill_in(0, "17");
    press("Найти");
    while (find_label(tree.root(), "Поиск...")) frame();
    fill_in(2, "100");
    fill_in(3, "50к");
    EXPECT_THAT(shown(), Contains(HasSubstr("Не хватает кесты на резерв")));
    const auto own = [this](std::int32_t money) {
        say(ItemList{{{.obj = 5, .id = MONEY, .count = money, .type2 = 4}}});
        frame();
    };
    own(6'000'000);
    EXPECT_THAT(shown(), Contains(HasSubstr("У вас: 6кк кест")));
    EXPECT_THAT(shown(), Not(Contains(HasSubstr("Не хватает кесты на резерв"))));
    own(3'000'000);
    fill_in(3, "5к");
    picture("auction_wish");
    press("Создать заявку - резерв 500к");
    press("Создать");
    EXPECT_THAT(sent(), Contains("interface?auc_order_new 17 0 100 5000"));
}

// --- lists ---

TEST_F(AuctionHall, the_plain_auction_names_the_fee_for_taking_back) {
    window().take_line("AUC:cfg|24|3|C|6|57|57|0,0|0,0|0|0|57,1000");
    press("Мои лоты");
    advance(700);
    window().take_line("AUC:list|my|0|1|1");
    window().take_line("AUC:lot|7;48;3;1;57;90000;0;0;Anna;0;0;0;2000000000;1");
    window().take_line("AUC:end|list");
    frame();
    press("Снять");
    picture("auction_plain_refund");
    EXPECT_THAT(shown(), Contains(HasSubstr("Плата за снятие: 1 000 × ")));
    press("Снять");
    EXPECT_THAT(sent(), Contains("interface?auc_refund 7"));
}

// Lots, packages and orders arrive mixed in one list, and its heading counts all three together.
// The button for cancelling belongs to the order, so its number 3 must be in the command.
TEST_F(AuctionHall, the_own_things_on_sale_can_be_taken_back) {
    press("Мои лоты");
    advance(700);
    window().take_line("AUC:list|my|0|1|3");
    window().take_line(std::string("AUC:lot|") + ARROWS);
    window().take_line("AUC:pkg|9;Anna;500;0;2000000000;1;48:3:1,17:0:100");
    window().take_line("AUC:order|3;48;2;4;10;900;Anna;0;2000000000;1");
    window().take_line("AUC:end|list");
    frame();
    picture("auction_own");
    press("Отменить");
    EXPECT_THAT(sent(), Contains("interface?auc_order_cancel 3"));
}

// The same page sent anew must not throw the reader back to the top, while another page has to
// start there. The scroll area is found by climbing from a tile, and its pointer is used after
// each answer, so the list must refill that area and not build a new one.
TEST_F(AuctionHall, another_page_begins_at_its_top) {
    const auto come = [this](int page) {
        advance(700);
        window().take_line("AUC:list|all|" + std::to_string(page) + "|2|60");
        for (int i = 0; i < 30; ++i) window().take_line(std::string("AUC:lot|") + SWORD);
        window().take_line("AUC:end|list");
        frame();
    };
    come(0);
    ScrollArea* area = nullptr;
    for (Node* node = find_label(tree.root(), "за лот"); !area; node = node->parent())
        area = dynamic_cast<ScrollArea*>(node);
    area->scroll_to({0, 300});
    come(0);  // the same once more
    EXPECT_EQ(area->offset().y, 300);
    press("▶");
    EXPECT_THAT(sent(), Contains("interface?auc_list all 1 all any -1 -1 0 0 0 price_asc -"));
    come(1);
    EXPECT_EQ(area->offset().y, 0);
}

// The empty end that follows a refusal must not wipe out the reason, nor may 12 000 of waiting. A
// refusal also must not block the next tab: the list of lots still loads afterwards.
TEST_F(AuctionHall, tells_why_a_list_was_refused) {
    answer({});
    window().take_line("AUC:end|open");
    for (const char* tab : {"Мои лоты", "Скупка"}) {
        press(tab);
        advance(700);
        window().take_line("AUC:res|list|no|1|Аукцион занят");
        window().take_line("AUC:end|list");
        advance(12'000);
        EXPECT_THAT(shown(), Contains("Аукцион занят")) << tab;
        press("Купить");
        answer({SWORD});
        EXPECT_THAT(shown(), Not(Contains("Загрузка..."))) << tab;
    }
}

// The refusal has to end the waiting by itself, or the tab would load without end.
TEST_F(AuctionHall, a_refused_list_is_an_empty_one) {
    answer({});
    window().take_line("AUC:end|open");
    press("Мои лоты");
    advance(700);
    window().take_line("AUC:res|list|no|1|Аукцион занят");  // and no end of a list
    frame();
    EXPECT_THAT(shown(), Contains(HasSubstr("Пока пусто.")));
}

// The bounds are typed the wrong way round, 9 and then 3, and leave as 3 9. The grade and the
// range count as two filters on the button. Resetting sends the new request without a press on
// "Применить", with any and -1 for what is not set.
TEST_F(AuctionHall, filters_change_the_list) {
    press("Фильтры");
    press("S");
    fill_in(1, "9");  // after the search
    fill_in(2, "3");
    picture("auction_filters");
    press("Применить");
    EXPECT_THAT(sent(), Contains("interface?auc_list all 0 all S 3 9 0 0 0 price_asc -"));
    press("Фильтры (2)");
    press("Сбросить");
    EXPECT_THAT(sent(), Contains("interface?auc_list all 0 all any -1 -1 0 0 0 price_asc -"));
}

}  // namespace
}  // namespace kv
