/*
 * Sends mail through a session with a realm and checks the answers that come back over the
 * connection. The tests cover taking what a letter holds, finding the addressee by name, and a
 * sale by letter between two players who are in the world at different times. Each step waits for
 * its answer with hears() before the next one relies on it.
 */
#include <algorithm>

#include "kit/bag_messages.h"
#include "kit/server_message.h"
#include "net/world_messages.h"
#include "social/mail_messages.h"
#include "support/realm_session.h"

namespace kv {
namespace {

// For steps where the type of the message is enough and its content does not matter.
constexpr auto ANY = [](const auto&) { return true; };

TEST(MailRoad, what_waits_in_a_letter_is_taken_once) {
    RealmSession session(realm::with("bag", "post"));
    ASSERT_TRUE(session.reach_characters() && session.enter_world());
    session.net.send(InboxRequest{});
    const auto inbox = session.hears<Inbox>(ANY);
    ASSERT_TRUE(inbox);
    ASSERT_EQ(inbox->letters.size(), 1);
    const std::int32_t id = inbox->letters[0].id;
    session.net.send(ReceivedLetterRequest{id});
    EXPECT_EQ(session.hears<ReceivedLetter>(ANY)->items.at(0).count, 4);
    session.net.send(ItemsTake{id});
    EXPECT_EQ(session.hears<Inbox>(ANY)->letters.at(0).has_items, 0);
    session.net.send(ItemsTake{id});
    session.net.send(ReceivedLetterRemoval{{id}});
    // Waits for an inbox with no letters, because one that still lists the letter may arrive
    // before it.
    EXPECT_TRUE(session.hears<Inbox>([](const Inbox& left) { return left.letters.empty(); }));
}

TEST(MailRoad, letters_reach_whoever_lives_in_the_village) {
    RealmSession session(realm::with("bag", "people", "horses", "stores", "post"));
    ASSERT_TRUE(session.reach_characters() && session.enter_world());
    constexpr std::int32_t NOBODY = 3002, SENT = 3009;
    const struct {
        const char* to;
        std::int32_t answer;
    } cases[]{{"Tamsin", SENT}, {"runa", SENT},   {"Marla", SENT},
              {"Corwin", SENT}, {"Tams", NOBODY}, {"", NOBODY}};
    for (const auto& [to, answer] : cases) {
        session.net.send(LetterRequest{.to = to, .topic = "Thanks"});
        // Takes ids from 3001 to 3072 and passes over other server messages. With no reply the
        // comparison below sees 0.
        const auto reply = session.hears<ServerMessage>(
            [](const ServerMessage& message) { return message.id > 3000 && message.id < 3073; });
        EXPECT_EQ(reply ? reply->id : 0, answer) << to;
    }
}

TEST(MailRoad, things_money_and_payments_reach_also_who_is_away) {
    // Both sessions share one realm, so what Anna posts can reach Otto.
    RealmSession anna(realm::with("bag", "post")), otto(anna.realm);
    constexpr std::int32_t SWORD = 120, PRICE = 500, GIFT = 1000, POSTAGE = 2100;
    // Asks for the list anew each time, so the counts are the server's current ones. Without an
    // answer the result is empty, and at(0) throws instead of reading past the end.
    const auto owned = [](RealmSession& player, std::int32_t kind) {
        player.net.send(ItemListRequest{});
        const auto list = player.hears<ItemList>(ANY);
        std::vector<ItemRecord> items;
        for (const ItemRecord& item : list.value_or(ItemList()).items)
            if (item.id == kind) items.push_back(item);
        return items;
    };
    // He stops at the characters and does not enter the world, so he is away while the letter is
    // sent.
    ASSERT_TRUE(otto.reach_characters("otto"));  // now the realm knows him
    ASSERT_TRUE(anna.reach_characters() && anna.enter_world());
    const ItemRecord money = owned(anna, MONEY).at(0), sword = owned(anna, SWORD).at(0);
    LetterRequest letter{.to = "otto", .topic = "A sword", .price = PRICE};
    letter.items = {{sword.obj, 1}, {money.obj, money.count}};
    anna.net.send(letter);
    EXPECT_TRUE(anna.hears<ServerMessage>([](auto& message) { return message.id == 2975; }))
        << "nothing is left for the postage";
    letter.items[1].count = GIFT;
    anna.net.send(letter);
    EXPECT_TRUE(anna.hears<LetterOutcome>(ANY));
    // The gift and the postage leave her purse at once: 1000 + 2100 = 3100 less. The price is
    // still to come.
    EXPECT_EQ(owned(anna, MONEY).at(0).count, money.count - GIFT - POSTAGE);
    EXPECT_TRUE(owned(anna, SWORD).empty());
    anna.net.send(RequestRestart{});
    ASSERT_TRUE(anna.hears<RestartResponse>(ANY));
    anna.net.leave_world();

    ASSERT_TRUE(otto.enter_world());
    const std::int32_t his = owned(otto, MONEY).at(0).count;
    otto.net.send(InboxRequest{});
    const auto inbox = otto.hears<Inbox>(ANY);
    ASSERT_TRUE(inbox && inbox->letters.size() == 2);
    // The other letter is not hers, so hers is looked up by its sender and not by its place.
    const auto from_anna = std::ranges::find(inbox->letters, "Anna", &LetterHead::who);
    ASSERT_NE(from_anna, inbox->letters.end());
    otto.net.send(ItemsTake{from_anna->id});
    EXPECT_TRUE(otto.hears<Inbox>(ANY));
    // He pays 500 and finds 1000 in the letter, which leaves him 500 richer.
    EXPECT_EQ(owned(otto, MONEY).at(0).count, his - PRICE + GIFT);
    // Her sword and one he had already.
    EXPECT_EQ(owned(otto, SWORD).size(), 2);

    ASSERT_TRUE(anna.enter_world());
    // The payment reached her while she was out of the world: 3100 less, then 500 back.
    EXPECT_EQ(owned(anna, MONEY).at(0).count, money.count - GIFT - POSTAGE + PRICE);
}

}  // namespace
}  // namespace kv
