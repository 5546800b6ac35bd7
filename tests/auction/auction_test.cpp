/*
 * Feeds the auction's text protocol by hand, line by line, and checks the state it builds and the
 * commands it sends. A list is opened by a header, filled by its rows and counts from its end line
 * on. Most of the tests are about matching: answers carry no number of the request, so the auction
 * has to tell by type, order and time whether one belongs to the shown list, to a price probe or
 * to nothing at all. Requests keep a distance in time, which is why the tests step the clock
 * between them.
 */
#include "auction/auction.h"

#include <gmock/gmock.h>

#include "net/world_messages.h"
#include "support/test_session.h"

namespace kv {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Among the fields are lot 7, item 48, one piece, currency 57 and the price 90000. The batch is
// given as 0 and is read as 1.
constexpr auto SWORD = "7;48;3;1;57;90000;0;0;Rorik;0;0;100;200;0";
constexpr auto ARROWS = "8;17;0;10;57;90;3;1;Rorik;0;0;100;200;0";

struct AuctionHouse : testing::Test, TestSession {
    AuctionHouse() {
        enter_world();
        // The rules come first, as the orders are checked against them. The requests made so far
        // are then dropped, so that each test sees its own commands alone.
        auction.take_line(
            "AUC:cfg|24|3|C|6|57|57|0,0|0,0|2.5|5|57,1000|3470,500000000,2000000000|"
            "1|1|wt=1;wt_tax=5;wt_term=14");
        heard<BypassRequest>();
    }
    ~AuctionHouse() override { leave(); }

    Auction& auction = tree.root().make<Auction>();

    // Runs a frame so that what is due goes out, then takes the commands away: a second call gives
    // those sent since. The 14 characters cut off are the common beginning.
    std::vector<std::string> sent() {
        frame();
        std::vector<std::string> commands;
        for (const auto& request : heard<BypassRequest>())
            commands.push_back(request.command.substr(14));  // without what all begin with
        return commands;
    }
    // Plays one whole answer, header, lots and end, as page 0 of a single page. With no lots it is
    // an empty list, which is still an answer.
    void answer(const std::string& type, const std::vector<std::string>& lots) {
        auction.take_line("AUC:list|" + type + "|0|1|1");
        for (const std::string& lot : lots) auction.take_line("AUC:lot|" + lot);
        auction.take_line("AUC:end|list");
    }
};

TEST_F(AuctionHouse, a_list_counts_once_it_is_complete) {
    auction.ask_list({.text = "меч"});
    // Whatever the query leaves open is sent as a default, with -1 for the two open bounds. The
    // text comes last, and a query without one sends a dash there.
    EXPECT_THAT(sent(), ElementsAre("list all 0 all any -1 -1 0 0 0 price_asc меч"));
    auction.take_line("AUC:list|all|0|2|30");
    auction.take_line(std::string("AUC:lot|") + SWORD);
    auction.take_line("AUC:lot|7;48;3;1;57;-5;0;0;Rorik;0;0;100;200;0");  // no price
    // Rows are held back until the end line, so a half-received list never replaces the one on the
    // screen.
    EXPECT_THAT(auction.list.rows, IsEmpty());
    auction.take_line("AUC:end|list");
    ASSERT_EQ(auction.list.rows.size(), 1u);
    const auto& lot = std::get<AuctionLot>(auction.list.rows[0]);
    EXPECT_EQ(lot.item, 48);
    EXPECT_EQ(lot.price, 90'000);
    EXPECT_EQ(lot.batch, 1);
    EXPECT_EQ(auction.list.pages, 2);
    auction.take_line("AUC:end|list");
    EXPECT_EQ(auction.list.rows.size(), 1u) << "told twice";
}

TEST_F(AuctionHouse, questions_keep_their_distance_and_are_asked_three_times) {
    std::vector<std::string> lost;
    auction.requests.gave_up.connect(auction,
                                     [&](const std::string& name) { lost.push_back(name); });
    auction.open();
    // The opening has just gone out, so the list must wait, and the later question replaces the
    // waiting one: page 1 is asked for after 310 ms and page 0 never.
    auction.ask_list({});
    auction.ask_list({.page = 1});  // takes its place
    EXPECT_THAT(sent(), ElementsAre("open"));
    advance(310);
    EXPECT_THAT(sent(), ElementsAre("list all 1 all any -1 -1 0 0 0 price_asc -"));
    auction.take_line("AUC:end|open");
    // In ten seconds without an answer the list is sent twice more, which makes three with the one
    // above, and then given up. The opening was answered and so is not among the lost.
    for (int i = 0; i < 100; ++i) advance(100);
    EXPECT_EQ(sent().size(), 2u);
    EXPECT_THAT(lost, ElementsAre("list"));
}

TEST_F(AuctionHouse, a_probe_never_changes_the_list_that_is_shown) {
    int probed = 0;
    auction.lots_probed.connect(auction, [&](const AuctionList&) { ++probed; });
    auction.ask_list({});
    sent();
    answer("all", {SWORD});
    advance(400);
    auction.probe_lots(48, 1);
    sent();
    advance(400);
    auction.probe_lots(48, 10);  // the player goes on typing
    sent();
    // Two probes are on their way, and the first answer belongs to the older one, whose amount no
    // longer matters. The second is reported to the listener, while the shown list keeps its
    // single row.
    answer("all", {});
    EXPECT_EQ(probed, 0);
    answer("all", {});
    EXPECT_EQ(probed, 1);
    EXPECT_EQ(auction.list.rows.size(), 1u);
    // An empty list that nobody waits for is taken as a repeat and ignored. One with rows, as the
    // next, is taken in as the new list.
    answer("all", {});  // once more
    EXPECT_EQ(auction.list.rows.size(), 1u);
    answer("all", {ARROWS, ARROWS});  // sent by itself
    EXPECT_EQ(auction.list.rows.size(), 2u);
}

TEST_F(AuctionHouse, a_lost_list_is_no_price) {
    int probed = 0;
    auction.lots_probed.connect(auction, [&](const AuctionList&) { ++probed; });
    auction.ask_list({});
    sent();
    // After 3.2 s the question has been sent again, so two answers may come for one list. One of
    // them could arrive when a probe is waiting and be mistaken for a price.
    for (int i = 0; i < 32; ++i) advance(100);  // nothing comes, it is asked for again
    answer("all", {SWORD, ARROWS});
    advance(400);
    auction.probe_lots(48, 0);
    sent();
    answer("all", {SWORD});
    EXPECT_EQ(auction.list.rows.size(), 2u);
    for (int i = 0; i < 32; ++i) advance(100);
    answer("all", {SWORD});
    // Two lists came after the probe, but just one is reported as a price, and neither has touched
    // the two rows that are shown.
    EXPECT_EQ(probed, 1);
    EXPECT_EQ(auction.list.rows.size(), 2u);
}

// What was lost is asked for once more, a price no more once the player has left its sheet.
TEST_F(AuctionHouse, an_answer_that_never_came_holds_up_no_later_list) {
    // Three ways to leave a request without its own answer: it is sent again and answered once, it
    // is refused, or the player leaves the price sheet. After each of them the next lists must be
    // accepted at their first answer.
    const std::pair<const char*, std::function<void()>> unanswered[]{
        {"dropped",
         [this] {
             auction.ask_list({});
             for (int i = 0; i < 32; ++i) advance(100);
             answer("all", {SWORD});
         }},
        {"refused",
         [this] {
             auction.ask_list({});
             sent();
             auction.take_line("AUC:res|list|no|1|Занято");
         }},
        {"price",
         [this] {
             auction.probe_lots(48, 0);
             sent();
             auction.end_probes();
         }},
    };
    for (const auto& [why, ask] : unanswered) {
        advance(400);
        ask();
        for (int page = 1; page < 3; ++page) {
            advance(400);
            // Lets a repeat that is still due go out now, so that the count below covers the new
            // question alone.
            sent();
            auction.ask_list({.page = page});
            EXPECT_EQ(sent().size(), 1u) << why;
            answer("all", {SWORD, ARROWS});
            EXPECT_EQ(auction.list.rows.size(), 2u) << why;
            EXPECT_FALSE(auction.requests.awaits("list")) << why;
            // Emptied so that the next page can't pass thanks to the rows of this one.
            auction.list = {};
        }
    }
}

TEST_F(AuctionHouse, an_answer_without_a_type_is_the_list_that_was_asked_for) {
    for (const char* type : {"my", "orders", "pkg"}) {
        auction.ask_list({.type = type});
        sent();
        // The end comes without a header and so names no type. It closes the pending question as
        // an empty list, and the type is taken from the query.
        auction.take_line("AUC:end|list");
        EXPECT_FALSE(auction.requests.awaits("list"));
        EXPECT_EQ(auction.list.type, type);
        advance(400);
    }
}

TEST_F(AuctionHouse, an_item_that_nobody_sells_has_no_price) {
    std::size_t others = 0;
    auction.lots_probed.connect(auction,
                                [&](const AuctionList& list) { others = list.rows.size(); });
    auction.probe_lots(48, 0);
    sent();
    answer("all", {ARROWS});  // its name has this number in it
    // The probe hands on the lot of item 17 although 48 was asked for. A listener has to compare
    // the item itself before it takes a price from the rows.
    EXPECT_EQ(others, 1u);
    EXPECT_THAT(auction.list.rows, IsEmpty());
}

TEST_F(AuctionHouse, the_list_of_another_tab_comes_too_late) {
    auction.ask_list({});
    sent();
    auction.ask_list({.type = "my"});
    // The player has already changed to his own lots, so a list of type "all" is dropped. The
    // server calls his own "mine" where the query says "my", and the two must be matched.
    answer("all", {SWORD});
    EXPECT_THAT(auction.list.rows, IsEmpty());
    advance(400);
    answer("mine", {ARROWS});
    EXPECT_EQ(auction.list.rows.size(), 1u);
}

TEST_F(AuctionHouse, an_order_of_a_kind_waits_for_the_last_one) {
    std::vector<std::string> texts;
    auction.settled.connect(auction, [&](const Auction::Result& result) {
        texts.push_back(result.order + (result.good ? "+" : "-") + result.text.text());
    });
    const AuctionLot lot = *read_lot(SWORD);
    EXPECT_TRUE(auction.buy(lot, 1));
    // One purchase at a time: until its result is there a second returns false and sends nothing.
    EXPECT_FALSE(auction.buy(lot, 1));
    EXPECT_THAT(sent(), ElementsAre("buy 7 1 90000 57"));
    // Fields may also be parted by a semicolon. With no text in the answer a standard one is used,
    // and in the next answer the bar inside the text turns into a space.
    auction.take_line("AUC:res|buy;ok");
    EXPECT_TRUE(auction.buy(lot, 1));
    auction.take_line("AUC:res|buy|no|3|Уже|продано");
    EXPECT_TRUE(auction.buy(lot, 1));
    // After 13 s without a result the auction stops waiting and a new purchase is allowed. No
    // result is announced for the lost one, hence two texts and not three.
    for (int i = 0; i < 130; ++i) advance(100);  // no result
    EXPECT_TRUE(auction.buy(lot, 1));
    EXPECT_THAT(texts, ElementsAre("buy+Готово", "buy-Уже продано"));
}

TEST_F(AuctionHouse, impossible_orders_stay_here) {
    AuctionLot mine = *read_lot(SWORD);
    mine.mine = true;
    Auction::Picks picks;
    for (int i = 1; i <= 9; ++i) picks[i] = 1;
    EXPECT_FALSE(auction.buy(mine, 1));
    // 2'147'483'648 is one more than a signed 32-bit number can hold. Three pieces at
    // 1'000'000'000 pass that bound as a total, though the single price does not.
    EXPECT_FALSE(auction.sell(5, 57, 2'147'483'648));
    EXPECT_FALSE(auction.sell_in_batches(5, 3, 1, 1'000'000'000));
    EXPECT_FALSE(auction.sell_package(picks, 100));
    EXPECT_FALSE(auction.make_order(48, 0, 0, 5));
    // Three pieces are offered where the order has 2 left. In the next line the amount fits, but
    // the unit price is beyond 32 bits.
    EXPECT_FALSE(auction.fill({.id = 1, .left = 2, .unit_price = 5}, 9, 3));
    EXPECT_FALSE(auction.fill({.id = 1, .left = 2, .unit_price = 5'000'000'000}, 9, 1));
    EXPECT_THAT(sent(), IsEmpty());
    EXPECT_TRUE(auction.add_favourite({48, -1, 0, 57}));
    // The favourite is allowed, but its -1 and its 57 both go out as 0.
    EXPECT_THAT(sent(), ElementsAre("fav_add 48 0 0 0"));
}

TEST_F(AuctionHouse, the_rules_come_from_the_server) {
    EXPECT_TRUE(auction.config.extended);
    EXPECT_EQ(auction.config.sale_tax, 5);
    EXPECT_EQ(auction.config.augmented_tax, 5);
    EXPECT_EQ(auction.config.refund_fee.count, 1000);
    // A short line of rules switches the extended commands off again, and wt=1 alone is enough to
    // bring them back. The term of 14 days holds although that line doesn't name it.
    auction.take_line("AUC:cfg|24|3");
    EXPECT_FALSE(auction.config.extended);
    auction.take_line("AUC:cfg|wt=1");
    EXPECT_TRUE(auction.config.extended);
    EXPECT_EQ(auction.config.sale_days, 14);
}

TEST_F(AuctionHouse, what_one_has_on_sale_is_counted_on_a_single_page) {
    auction.take_line("AUC:list|mine|0|1|2");
    auction.take_line(std::string("AUC:lot|") + SWORD);
    // Of the five entries two survive. One is empty, one lacks a field and one has a negative
    // value, and they are skipped without losing the rest. The optional fourth field is the 14 of
    // item 61.
    auction.take_line("AUC:pkg|9;Rorik;500;0;0;1;48:0:1,,5:1,60:-1:2,61:0:5:14");
    auction.take_line("AUC:order|3;48;0;9;5;70;Anna;0;0;1");
    auction.take_line("AUC:end|list");
    ASSERT_TRUE(auction.own);
    EXPECT_EQ(auction.own->packages, 1);
    const auto& package = std::get<AuctionPackage>(auction.list.rows[1]);
    EXPECT_THAT(package.items, ElementsAre(AuctionItem{48, 0, 1}, AuctionItem{61, 0, 5, 14}));
    EXPECT_EQ(std::get<AuctionOrder>(auction.list.rows[2]).left, 5);
    // A refused refund changes nothing on sale, so the count stands. A granted one makes it
    // outdated, and it is unknown until the next full list.
    auction.take_line("AUC:res|refund|no|1|Занято");
    EXPECT_TRUE(auction.own);
    auction.take_line("AUC:res|refund|ok");
    EXPECT_FALSE(auction.own) << "there is room for another one";
    answer("mine", {SWORD});
    EXPECT_TRUE(auction.own);
    // With two pages a single one shows just a part, and a count made from it would be too low, so
    // none is kept.
    auction.take_line("AUC:list|mine|0|2|30");
    auction.take_line("AUC:end|list");
    EXPECT_FALSE(auction.own);
}

TEST_F(AuctionHouse, favourites_and_sales_have_their_limits) {
    std::string favourites = "AUC:fav";
    for (int i = 1; i <= 25; ++i) favourites += "|" + std::to_string(i) + ";0;0;0";
    auction.take_line(favourites);
    auction.take_line("AUC:end|fav");
    // Of the 25 favourites 20 are kept. A second end line without entries is a repeat and must not
    // empty them.
    EXPECT_EQ(auction.favourites.size(), 20u);
    auction.take_line("AUC:end|fav");
    EXPECT_EQ(auction.favourites.size(), 20u) << "told twice";
    // After a successful removal an end without entries is a true answer: the last favourite is
    // gone and the list has to be emptied.
    auction.take_line("AUC:res|fav_del|ok");
    auction.take_line("AUC:end|fav");
    EXPECT_THAT(auction.favourites, IsEmpty());

    // A sale before the header of a history belongs to none and is dropped, so of the two
    // identical lines one is counted.
    auction.take_line("AUC:sale|100;1;50;57");  // of nothing
    auction.take_line("AUC:hist|48|0|2|50|40|60");
    auction.take_line("AUC:sale|100;1;50;57");
    auction.take_line("AUC:end|hist");
    EXPECT_EQ(auction.history->last.size(), 1u);
    EXPECT_EQ(auction.history->currency, MONEY);
}

}  // namespace
}  // namespace kv
