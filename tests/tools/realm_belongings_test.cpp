/*
 * Follows things as they pass from one owner or keeper to another: the warehouse, the ground, a
 * pet, an exchange, a trade. Guests send the same requests as a player's windows would, and the
 * tests look into their bags or wait for the lists that come back. What matters is that a thing
 * keeps its enchantment and options, that piles add up, and that nothing is lost or gained on one
 * side alone.
 */
#include <gtest/gtest.h>

#include "activities/pet_messages.h"
#include "kit/bag_messages.h"
#include "net/ground_item_messages.h"
#include "pages/page_messages.h"
#include "support/realm_guest.h"
#include "trade/exchange_messages.h"
#include "trade/trade_messages.h"
#include "trade/warehouse_messages.h"

namespace kv::realm {
namespace {

constexpr std::int32_t SWORD = 120;
const ItemRecord PRECIOUS{.id = SWORD, .enchant = 5, .aug1 = 7, .aug2 = 9};

bool is_precious(const ItemRecord* item) {
    // Nothing counts as not precious, so a lost sword fails the check and does not crash it.
    return item && item->enchant == 5 && item->aug1 == 7 && item->aug2 == 9;
}

TEST(RealmBelongings, stay_as_good_as_they_were_wherever_they_lie) {
    Place place(with("bag", "warehouse", "ground_items"));
    Guest rosa(place, "Rosa");
    give(place.world, *rosa.self, PRECIOUS);

    rosa.say(DepositRequest{{{rosa.thing(SWORD)->obj, 1}}});
    // It must really have left the bag, or its return would prove nothing.
    ASSERT_FALSE(rosa.thing(SWORD));
    rosa.say(BypassRequest{"warehouse fetch"});
    const auto stored = rosa.hears<WithdrawalList>();
    ASSERT_TRUE(stored);
    rosa.say(WithdrawalRequest{{{stored->items.at(0).stored_obj, 1}}});
    EXPECT_TRUE(is_precious(rosa.thing(SWORD)));

    // The sword is looked up again, as its object need not be the one from before the warehouse.
    rosa.say(DropItemRequest{rosa.thing(SWORD)->obj, 1, {}});
    const auto dropped = rosa.hears<DropItem>();
    ASSERT_TRUE(dropped && !rosa.thing(SWORD));
    rosa.say(ActionRequest{{dropped->obj_id}});
    // Picking it up may take her a moment.
    place.pass(1000);
    EXPECT_TRUE(is_precious(rosa.thing(SWORD)));
}

TEST(RealmBelongings, pile_up_with_the_pet) {
    constexpr std::int32_t FISH = 2515;
    Place place(with("bag", "pets"));
    Guest rosa(place, "Rosa");
    rosa.say(BypassRequest{"wolf"});
    // Three gifts of one must end as one pile of three; lists with fewer, from the gifts before,
    // are passed over.
    for (int i = 0; i < 3; ++i) rosa.say(PetGive{rosa.thing(FISH)->obj, 1});
    EXPECT_TRUE(rosa.hears<PetItems>(
        [](const PetItems& all) { return all.items.size() == 1 && all.items[0].count == 3; }));
}

TEST(RealmBelongings, that_are_given_for_others_are_the_plainest) {
    constexpr std::int32_t LIST = 3000401, SHARPENED_SWORD = 6;
    Place place(with("bag", "exchange"));
    Guest rosa(place, "Rosa");
    give(place.world, *rosa.self, PRECIOUS);
    // Now she has two swords of the same kind, one at +5 and one plain.
    for (const auto& [item, count] : {std::pair(SWORD, 1), {955, 3}, {MONEY, 5000}})
        give(place.world, *rosa.self, item, count);
    rosa.say(ExchangeRequest{.list = LIST, .exchange = SHARPENED_SWORD, .amount = 1});
    std::multiset<int> swords;
    for (const auto& [obj, item] : rosa.self->extra<Bag>().items)
        if (item.id == SWORD) swords.insert(item.enchant);
    // The plain one was taken and came back at +3. Had the precious one gone, 0 and 3 would be
    // left.
    EXPECT_EQ(swords, (std::multiset{3, 5}));
}

TEST(RealmBelongings, change_hands_on_both_sides_or_on_none) {
    constexpr std::int32_t POTION = 1060;
    Place place(with("bag", "trade"));
    Guest rosa(place, "Rosa"), otto(place, "Otto");
    rosa.say(TradeRequest{otto.self->obj_id});
    otto.say(TradeAnswer{true});
    rosa.say(OfferRequest{.obj = rosa.thing(POTION)->obj, .count = 5});
    otto.say(OfferRequest{.obj = otto.thing(MONEY)->obj, .count = 400});
    // Otto agrees while the potions are still there; they are gone by the time Rosa agrees.
    otto.say(TradeDecision{true});
    rosa.say(DestroyItem{rosa.thing(POTION)->obj, 5});  // or drinks them, or sells them elsewhere
    rosa.say(TradeDecision{true});
    // He came with 500 and offered 400 of them; 100 would mean that he had paid for nothing.
    EXPECT_EQ(purse(*otto.self), 500);
    const auto ended = otto.hears<TradeEnd>();
    EXPECT_TRUE(ended && ended->result == 0);
}

TEST(RealmBelongings, are_given_by_villagers_once) {
    constexpr std::int32_t POTION = 1060;
    Place place(with("bag", "people", "trade"));
    Guest rosa(place, "Rosa");
    // Newcomers may have potions already, so the gift is counted on top of these.
    const std::int64_t before = owned(*rosa.self, POTION);
    for (int i = 0; i < 3; ++i) {
        rosa.say(TradeRequest{place.world.find("Ysolde")->obj_id});
        // Gives Ysolde time to answer and to put in her offer, if she makes one.
        place.pass(2000);
        rosa.say(TradeDecision{true});
    }
    EXPECT_EQ(owned(*rosa.self, POTION), before + 1);
}

}  // namespace
}  // namespace kv::realm
