#include <gtest/gtest.h>

#include "activities/duel_messages.h"
#include "activities/manor_messages.h"
#include "kit/bag_messages.h"
#include "kit/server_message.h"
#include "net/friend_messages.h"
#include "net/party_messages.h"
#include "realm/refusals.h"
#include "skills/auto_messages.h"
#include "social/chat_messages.h"
#include "social/mail_messages.h"
#include "social/question_messages.h"
#include "support/realm_guest.h"
#include "trade/shop_messages.h"
#include "trade/store_messages.h"
#include "trade/trade_messages.h"

// Whoever is refused something hears why.
namespace kv::realm {
namespace {

struct RealmReasons : testing::Test {
    Place place{with("bag", "duels", "trade", "friends", "party", "talk", "stores")};
    Guest rosa{place, "Rosa"}, otto{place, "Otto"};

    testing::AssertionResult hears(Guest& who, Reason reason) {
        std::vector<int> heard;
        if (who.hears<ServerMessage>([&](const ServerMessage& said) {
                heard.push_back(said.id);
                return said.id == reason;
            }))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << reason << " of " << testing::PrintToString(heard);
    }
};

TEST_F(RealmReasons, are_told_when_somebody_declines) {
    rosa.say(DuelRequest{"Otto"});
    otto.say(DuelAnswer{.yes = 0});
    EXPECT_TRUE(hears(rosa, DECLINED));
    rosa.say(TradeRequest{otto.self->obj_id});
    otto.say(TradeAnswer{false});
    EXPECT_TRUE(hears(rosa, DECLINED));
    rosa.say(FriendInviteRequest{"Otto"});
    otto.say(FriendAnswer{0});
    EXPECT_TRUE(hears(rosa, DECLINED));
}

TEST_F(RealmReasons, are_told_when_it_cannot_be_now) {
    rosa.self->info.hp = 5;
    rosa.say(DuelRequest{"Otto"});
    EXPECT_TRUE(hears(rosa, TOO_HURT));
    rosa.self->info.hp = rosa.self->info.max_hp;
    rosa.say(FriendInviteRequest{"Nobody"});
    EXPECT_TRUE(hears(rosa, IS_NOT_HERE));
    rosa.say(Say2{"Anybody there?", Say2::WHISPER, "Nobody"});
    EXPECT_TRUE(hears(rosa, IS_NOT_HERE));
}

TEST_F(RealmReasons, are_told_in_the_saddle) {
    constexpr int HORSE = 20'600, SIT = 0, SELL = 10;
    place.world.mount(*rosa.self, HORSE);
    for (const int action : {SIT, SELL}) {
        rosa.say(ActionUse{action});
        EXPECT_TRUE(hears(rosa, IN_THE_SADDLE)) << action;
    }
    EXPECT_FALSE(rosa.self->sits);
}

TEST_F(RealmReasons, are_told_in_a_store) {
    constexpr std::int32_t POTION = 1060, SCROLL = 728;
    const std::int32_t potions = otto.thing(POTION)->obj;
    otto.say(OpenSelling{false, {{potions, 2, 10}}});
    const StorePurchase both{otto.self->obj_id, {{potions, 2, 10}}};
    rosa.say(both);
    rosa.say(both);
    EXPECT_TRUE(hears(rosa, IS_GONE));

    otto.say(OpenBuying{{{SCROLL, 0, 1, 2'000'000}}});
    rosa.say(StoreSale{otto.self->obj_id, {{rosa.thing(SCROLL)->obj, SCROLL, 0, 1, 2'000'000}}});
    EXPECT_TRUE(hears(rosa, CANNOT_PAY_SO_MUCH));
    rosa.say(DuelRequest{"Otto"});
    EXPECT_TRUE(hears(rosa, IS_BUSY)) << "he keeps his store";
    otto.say(AttackRequest{{rosa.self->obj_id}});
    EXPECT_EQ(otto.self->foe, 0) << "nor does he run off with it";
}

TEST_F(RealmReasons, are_told_whom_nobody_attacks) {
    const std::int32_t him = otto.self->obj_id;
    const auto refused = [&](std::int32_t whom) {
        rosa.say(AttackRequest{{whom}});
        return hears(rosa, WRONG_TARGET);
    };
    EXPECT_TRUE(refused(place.world.find("Oda")->obj_id)) << "she lives here";
    otto.say(OpenSelling{false, {{otto.thing(1060)->obj, 2, 10}}});
    EXPECT_TRUE(refused(him)) << "he keeps a store";
    otto.say(CloseSelling{});
    rosa.say(InviteToParty{"Otto"});
    otto.say(PartyAnswer{true});
    EXPECT_TRUE(refused(him)) << "they go together";
    otto.say(LeaveParty{});
    rosa.say(AttackRequest{{him}});
    EXPECT_EQ(rosa.self->foe, him);
}

TEST_F(RealmReasons, are_told_when_a_store_is_gone) {
    const std::int32_t potions = otto.thing(1060)->obj;
    const OpenSelling store{false, {{potions, 2, 10}}};
    const auto buys = [&] {
        rosa.say(StorePurchase{otto.self->obj_id, {{potions, 1, 10}}});
        return !hears(rosa, IS_GONE);
    };
    otto.say(store);
    EXPECT_TRUE(buys());
    otto.say(CloseSelling{});
    EXPECT_FALSE(buys());
    otto.self->info.hp = 0;
    otto.say(store);
    EXPECT_FALSE(buys()) << "the dead sell nothing";
}

TEST_F(RealmReasons, are_none_to_mind_capitals) {
    rosa.say(Say2{"Hush", Say2::WHISPER, "otto"});
    EXPECT_TRUE(otto.hears<CreatureSay>([](const auto& said) { return said.text == "Hush"; }));
    EXPECT_TRUE(rosa.hears<CreatureSay>([](const auto& said) { return said.name == "->Otto"; }));
}

TEST(RealmBag, says_what_comes_of_every_thing) {
    constexpr std::int32_t ARROW = 17, DYE = 4445, AMBER = 5575, PERCH = 6412, STONE = 8723,
                           DRIED_FISH = 2515, CHARGE = 1463, RAW = 113;
    Place place(village());
    Guest rosa(place, "Rosa");
    place.pass(250);
    const auto says = [&rosa](std::int32_t text) {
        return rosa.hears<ServerMessage>([text](const auto& said) { return said.id == text; });
    };
    for (const std::int32_t kind : {ARROW, DYE, AMBER, PERCH, STONE}) {
        rosa.say(UseItem{give(place.world, *rosa.self, kind).obj});
        EXPECT_TRUE(says(RAW)) << kind;
    }
    rosa.say(UseItem{give(place.world, *rosa.self, DRIED_FISH).obj});
    EXPECT_TRUE(says(NO_WOLF));
    for (const bool on : {true, false}) {
        rosa.say(UseItem{rosa.thing(CHARGE)->obj});
        const auto now = rosa.hears<AutoShotState>();
        EXPECT_TRUE(now && (now->state == AutoShotState::ON) == on);
    }
}

TEST(RealmPost, says_that_a_letter_is_empty_by_now) {
    constexpr std::int32_t POTION = 1060, RECALLED = 3011, TAKEN = 3012, OTHER_HAS_IT = 3072;
    const auto answer = [](Guest& who) {
        const auto said = who.hears<ServerMessage>();
        return said ? said->id : 0;
    };
    for (const bool recalls_first : {true, false}) {
        Place place(with("bag", "post"));
        Guest rosa(place, "Rosa"), otto(place, "Otto");
        give(place.world, *rosa.self, MONEY, 10'000);  // for the postage
        rosa.say(
            LetterRequest{.to = "Otto", .topic = "Yours", .items = {{rosa.thing(POTION)->obj, 1}}});
        rosa.say(OutboxRequest{});
        const auto sent = rosa.hears<Outbox>();
        ASSERT_TRUE(sent && !sent->letters.empty());
        const std::int32_t letter = sent->letters[0].id;
        if (recalls_first) rosa.say(LetterRecall{letter});
        otto.say(ItemsTake{letter});
        if (!recalls_first) rosa.say(LetterRecall{letter});
        EXPECT_EQ(answer(rosa), recalls_first ? RECALLED : OTHER_HAS_IT);
        EXPECT_EQ(answer(otto), recalls_first ? IS_GONE : TAKEN);
    }
}

TEST(RealmManor, says_where_the_seeds_are) {
    constexpr std::int32_t CASTLE = 1, FLAX_SEEDS = 5017;
    Place place(with("bag", "manor"));
    Guest rosa(place, "Rosa");
    rosa.say(SeedBuyRequest{CASTLE, {{FLAX_SEEDS, 5}}});
    EXPECT_TRUE(rosa.hears<ServerMessage>([](const ServerMessage& said) {
        return said.arguments.size() == 2 && said.arguments[0].number == FLAX_SEEDS &&
               said.arguments[1].number == 5;
    }));
}

TEST(RealmShop, says_when_somebody_wants_too_much) {
    constexpr std::int32_t LIST = 3000202, ARROW = 17, SWORD = 2;
    Place place(with("bag", "shop"));
    Guest rosa(place, "Rosa", 40);
    for (const BuyRequest& wish : {BuyRequest{LIST, {{ARROW, 6000}}}, {LIST, {{SWORD, 500}}}}) {
        rosa.say(wish);
        EXPECT_TRUE(rosa.hears<ServerMessage>([](const auto& said) { return said.id == TOO_MANY; }))
            << wish.lines[0].id;
    }
}

}  // namespace
}  // namespace kv::realm
