/*
 * Plays the server to a trade window: packets go in through say, taps and presses follow, and what
 * the window sends is read back with heard. The fixture supplies item names and one system
 * message, opens a trade and finds the rows of the player's own things. Calling heard also empties
 * its record, so a later call sees only newer requests. Where the window must take in a change
 * before the next look or touch, a frame is run first.
 */
#include "trade/trade_window.h"

#include <gmock/gmock.h>

#include "core/game_data.h"
#include "kit/bag_messages.h"
#include "kit/widgets.h"
#include "support/window_test.h"
#include "support/world_files.h"

namespace kv {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::Not;

constexpr std::int32_t SWORD = 1, POTION = 1060, PARTNER = 77;

// obj names one stack and id the kind of thing; offers are checked by obj, names are looked up by
// id.
TradedItem item(std::int32_t obj, std::int32_t id, std::int32_t count) {
    TradedItem item;
    item.obj = obj, item.id = id, item.count = count;
    return item;
}

struct Trade : WindowTest<TradeWindow> {
    Trade() {
        files.write("data/items.json", R"({"1": {"name": "Короткий меч", "type": "weapon"},
            "1060": {"name": "Зелье", "type": "etc"}})");
        files.write("data/sysmsg.json", R"({"22": "Проверьте ещё раз."})");
    }
    // Row 0 is the single sword, object 1, and row 1 the twenty potions, object 2.
    void start() { say(TradeStart{PARTNER, {item(1, SWORD, 1), item(2, POTION, 20)}}); }
    // Rows count from 0 in the list of his own things. A missing row makes at throw, but the cast
    // is unchecked, so the list must hold buttons only.
    Button& own_row(int number) {
        const auto& rows = window().find_below<List>()->rows.children();
        return static_cast<Button&>(*rows.at(static_cast<std::size_t>(number)));
    }
    WorldFiles files{TestSession::files};
};

TEST_F(Trade, gives_as_many_as_there_are_left) {
    start();
    tap(own_row(0));
    frame();
    // A single sword is offered by the tap itself; a stack first brings up a question of how many,
    // which waits for OK.
    tap(own_row(1));
    frame();
    // The question was opened with 20 potions in hand. With 5 left when OK is pressed, 5 are
    // offered.
    say(TradeRest{item(2, POTION, 5)});  // an earlier offer has counted meanwhile
    press("OK");
    const auto offers = heard<OfferRequest>();
    ASSERT_EQ(offers.size(), 2);
    EXPECT_EQ(offers[0].obj, 1);
    EXPECT_EQ(offers[1].count, 5);

    // Two answers about the same stack add up: 3 + 4 = 7.
    say(OwnOffer{item(2, POTION, 3)});
    say(OwnOffer{item(2, POTION, 4)});
    say(TradeRest{item(1, SWORD, 0)});
    frame();
    EXPECT_THAT(shown(), Contains("7"));
    EXPECT_THAT(shown(), Not(Contains("Короткий меч")));
}

TEST_F(Trade, gives_nothing_that_he_has_drunk_meanwhile) {
    const auto own = [](std::int32_t count) {
        return ItemList{{{.obj = 2, .id = POTION, .count = count}}};
    };
    say(own(20));
    start();
    tap(own_row(1));
    frame();
    // Two potions fewer, and no TradeRest says so: the window has to heed the bag as well as the
    // trade when OK is pressed.
    say(own(18));
    press("OK");
    const auto offers = heard<OfferRequest>();
    ASSERT_EQ(offers.size(), 1);
    EXPECT_EQ(offers[0].count, 18);
}

TEST_F(Trade, what_is_none_at_first_may_come_yet) {
    // A count of 0 gives no row at first, but a later TradeRest of 5 must still bring one.
    say(TradeStart{PARTNER, {item(2, POTION, 0)}});
    frame();
    EXPECT_THAT(shown(), Not(Contains("Зелье")));
    say(TradeRest{item(2, POTION, 5)});
    frame();
    EXPECT_THAT(shown(), Contains("Зелье"));
}

TEST_F(Trade, hears_each_of_several_quick_taps) {
    TradeStart trade{PARTNER, {}};
    // Single swords raise no question, so each tap is one offer. Row n holds object n + 1.
    for (int obj = 1; obj <= 6; ++obj) trade.items.push_back(item(obj, SWORD, 1));
    say(trade);
    advance(400);  // to see what has opened
    // Measured before the first tap. Going upwards, the rows that vanish lie below those still to
    // be tapped, so these places stay right.
    std::vector<Vec2> places;
    for (int row = 0; row < 6; ++row) places.push_back(own_row(row).screen_rect().centre());
    // He goes upwards, and the answer to each offer comes while he is at the next one.
    for (int obj = 6; obj >= 1; --obj) {
        down(places[static_cast<std::size_t>(obj - 1)]);
        // The answer falls between down and up: while object 5 is held, object 6 leaves the list.
        // The touch must outlive that change of rows.
        if (obj < 6) {
            say(OwnOffer{item(obj + 1, SWORD, 1)});
            say(TradeRest{item(obj + 1, SWORD, 0)});
        }
        frame();
        up();
        frame();
    }
    std::vector<std::int32_t> offered;
    for (const auto& offer : heard<OfferRequest>()) offered.push_back(offer.obj);
    EXPECT_THAT(offered, ElementsAre(6, 5, 4, 3, 2, 1));

    start();
    advance(400);
    // The finger is on the potions in row 1 when row 0 goes and they move up from under it. The
    // release must still count for them and ask how many.
    down(own_row(1).screen_rect().centre());
    say(TradeRest{item(1, SWORD, 0)});  // the row above goes
    frame();
    up();
    frame();
    EXPECT_NE(button("OK"), nullptr) << "he meant the potions";
}

TEST_F(Trade, both_have_to_confirm_what_they_see) {
    start();
    press("Подтвердить");
    EXPECT_TRUE(heard<TradeDecision>().at(0).confirms);
    EXPECT_TRUE(button("Подтвердить")->disabled());
    EXPECT_TRUE(own_row(0).disabled());

    // A changed offer followed by message 22 takes his confirmation back and frees his rows again.
    say(PartnerOffer{item(9, POTION, 1)});
    say(Packet(0x64).d(22).d(0));  // the offers were changed
    frame();
    EXPECT_THAT(shown(), Contains(window().service<GameData>().sysmsg(22)));
    EXPECT_FALSE(own_row(0).disabled());
    press("Подтвердить");
    // Long after the second confirmation, with no new offer, the same message must not take it
    // back.
    advance(5000);
    say(Packet(0x64).d(22).d(0));
    frame();
    EXPECT_TRUE(button("Подтвердить")->disabled()) << "that was about something else";

    say(PartnerConfirmed{});
    frame();
    EXPECT_THAT(shown(), Contains("вы подтвердили; партнёр подтвердил"));
    say(TradeEnd{1});
    EXPECT_FALSE(window().is_open());
    // Throws away the second confirmation, which is still in the record, so that the check below
    // sees only what close would send.
    heard<TradeDecision>();
    window().close();
    EXPECT_TRUE(heard<TradeDecision>().empty()) << "there is nothing to leave any more";
}

TEST_F(Trade, a_question_of_an_old_trade_is_answered_with_no) {
    say(TradeInvitation{PARTNER});
    frame();
    picture("trade_invitation");
    // The invitation is still unanswered when a trade starts; the window itself answers no to it.
    start();
    const auto answers = heard<TradeAnswer>();
    ASSERT_EQ(answers.size(), 1);
    EXPECT_FALSE(answers[0].yes);
    tap(own_row(1));
    frame();
    // Another start also drops the question of how many, which was about the trade before.
    start();
    frame();
    EXPECT_EQ(button("OK"), nullptr);

    // An invitation that comes after the start is a new question and can be answered as usual.
    say(TradeInvitation{PARTNER});
    press("Да");
    EXPECT_TRUE(heard<TradeAnswer>().at(0).yes);
}

TEST_F(Trade, a_partner_who_confirms_answers_nobody_else) {
    start();
    tap(own_row(1));
    frame();
    ASSERT_NE(button("OK"), nullptr);
    // Two questions are open now, one about potions and one from player 99. The partner's
    // confirmation may close only the first.
    say(TradeInvitation{99});
    say(PartnerConfirmed{});
    frame();
    EXPECT_EQ(button("OK"), nullptr) << "nothing more can be given";
    press("Да");
    const auto answers = heard<TradeAnswer>();
    ASSERT_EQ(answers.size(), 1);
    EXPECT_TRUE(answers[0].yes);
}

TEST_F(Trade, is_asked_of_others_only) {
    // Neither 0 nor 1 gets a request, so the third call alone leaves a trace.
    window().request_trade(0);
    window().request_trade(1);
    window().request_trade(PARTNER);
    const auto requests = heard<TradeRequest>();
    ASSERT_EQ(requests.size(), 1);
    EXPECT_EQ(requests[0].obj, PARTNER);
}

TEST_F(Trade, looks_like_this) {
    TradeStart trade{PARTNER, {}};
    for (int i = 0; i < 30; ++i)
        trade.items.push_back(item(100 + i, i % 3 ? 1060 + i : 1 + i * 37, 1 + i % 4 * 1500));
    say(trade);
    picture("trade_start");
    // Close to the largest 32-bit number, to show how the longest counts fit.
    say(OwnOffer{item(2, 57, 2'000'000'000)});
    say(OwnOffer{item(1, 2381, 1)});
    say(PartnerConfirmed{});
    frame();
    picture("trade");
    EXPECT_THAT(shown(), Contains("партнёр подтвердил"));
    // The partner's confirmation alone locks the rows, though the player has not confirmed.
    EXPECT_TRUE(own_row(0).disabled());
}

}  // namespace
}  // namespace kv
