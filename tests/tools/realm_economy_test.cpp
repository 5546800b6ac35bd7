/*
 * Looks for ways to make money out of nothing in each trade of the realm: breaking, shops, the
 * auction, exchanges, crafts, street stores and the manor. Most tests set the cost of a deal
 * against the worth of what it brings, with prices from the realm's own functions; the others send
 * requests that must earn nothing, or repeat a deal many times and watch the purse. Where a loop
 * would pass by finding nothing, a count or a check for emptiness stands beside it.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <set>

#include "activities/manor_messages.h"
#include "auction/records.h"
#include "kit/bag_messages.h"
#include "kit/server_message.h"
#include "net/world_messages.h"
#include "pages/page_messages.h"
#include "realm/crafts.h"
#include "realm/skills.h"
#include "support/realm_guest.h"
#include "trade/exchange_messages.h"
#include "trade/shop_messages.h"
#include "trade/store_messages.h"

// Nobody gets rich for nothing, again and again.
namespace kv::realm {
namespace {

TEST(RealmEconomy, gemstones_are_worth_no_more_than_what_was_broken_for_them) {
    constexpr std::int32_t GLOVES = 397, MAIL = 398, FIRST_GEM = 2130, LAST_GEM = 2134;
    Place place(with("bag", "skills", "enchanting"));
    Guest rosa(place, "Rosa");
    for (const std::int32_t kind : {GLOVES, MAIL}) {
        const std::int32_t obj = give(place.world, *rosa.self, kind).obj;
        rosa.say(CrystallizeItem{obj});
        // Sums up the gems in the whole bag, so what the first kind left there would count for the
        // second as well.
        std::int64_t gems = 0;
        for (std::int32_t gem = FIRST_GEM; gem <= LAST_GEM; ++gem)
            gems += owned(*rosa.self, gem) * price_of(gem);
        EXPECT_LE(gems, price_of(kind)) << kind;
        // Either there are no gems and the piece is still hers, or there are gems and it is gone.
        EXPECT_EQ(gems == 0, rosa.thing(kind) != nullptr)
            << "she keeps it, or has something for it";
    }
    EXPECT_TRUE(rosa.hears<ServerMessage>([](const auto& said) { return said.id == 114; }))
        << "why it was refused";
}

TEST(RealmEconomy, nobody_buys_what_is_given_away) {
    Place place(with("bag", "shop", "symbols", "fishing", "pets"));
    Guest rosa(place, "Rosa");
    std::set<std::int32_t> before;
    // What she has from the start may be sold; kinds that come later are the presents.
    for (const auto& [obj, item] : rosa.self->extra<Bag>().items) before.insert(item.id);
    for (const char* wish : {"symbols dye", "fishing lend", "wolf"}) rosa.say(BypassRequest{wish});
    // Read after the presents, so money that came with them would not count as a gain.
    const std::int32_t money = purse(*rosa.self);
    SellRequest all;
    for (const auto& [obj, item] : rosa.self->extra<Bag>().items)
        if (!before.contains(item.id)) all.lines.push_back({obj, item.id, item.count});
    // Makes sure that the presents arrived, as selling an empty list would prove nothing.
    EXPECT_EQ(all.lines.size(), 7);
    rosa.say(BypassRequest{"shop sell"});
    const auto wanted = rosa.hears<SellList>();
    ASSERT_TRUE(wanted && !wanted->wares.empty());
    for (const auto& ware : wanted->wares) EXPECT_TRUE(before.contains(ware.id)) << ware.id;
    // Asks for the sale all the same, though the list offers none of these: the realm itself has
    // to refuse.
    rosa.say(all);
    EXPECT_EQ(purse(*rosa.self), money);
}

// What he lists of the auction: "lot|...".
std::vector<AuctionLot> lots(Guest& who, const std::string& page, const std::string& text = "-") {
    std::vector<AuctionLot> found;
    // The condition given to `hears` also gathers: it keeps each lot that passes and holds only at
    // the closing line, so the call ends when the list does. A lot that cannot be read throws at
    // `value()`.
    who.say(
        BypassRequest{"interface?auc_list all " + page + " all any 0 0 0 0 0 price_asc " + text});
    who.hears<CreatureSay>([&](const CreatureSay& said) {
        constexpr std::string_view LOT = "AUC:lot|";
        if (said.text.starts_with(LOT))
            found.push_back(read_lot(said.text.substr(LOT.size())).value());
        return said.text == "AUC:end|list";
    });
    return found;
}

TEST(RealmEconomy, the_auction_has_no_presents) {
    Place place(with("bag", "auction"));
    Guest rosa(place, "Rosa");
    int all = 0;
    for (int page = 0; page < 200; ++page)
        for (const AuctionLot& lot : lots(rosa, std::to_string(page))) {
            // In batches the price is for one piece, otherwise for the whole lot: ten at 50 cost
            // 500 in the first case and 50 in the second.
            const std::int64_t cost = lot.in_batches ? lot.price * lot.amount : lot.price;
            EXPECT_GE(cost, worth(lot.item) * lot.amount) << lot.item;
            ++all;
        }
    EXPECT_GT(all, 1000);
    constexpr std::int32_t GOLD = 3470;
    // One wish is far too cheap and one is generous; the second should bring a lot, the first no
    // bargain.
    for (const char* price : {"1", "1500000"})
        rosa.say(
            BypassRequest{fmt::format("interface?auc_fav_add {} 0 {} {}", GOLD, price, MONEY)});
    place.pass(25'000);
    const auto found = lots(rosa, "0", std::to_string(GOLD));
    ASSERT_FALSE(found.empty()) << "for a fair price there is one";
    // The list is sorted by rising price, so the first lot is the cheapest.
    EXPECT_GE(found[0].price, price_of(GOLD));
}

TEST(RealmEconomy, the_auction_wants_nothing_that_it_cannot_list) {
    constexpr std::int32_t COSTUME = 30'100, MINUS = -1;
    Place place(with("bag", "auction"));
    Guest rosa(place, "Rosa");
    // Wishes for things that have no place in a list. The auction must get over them and still
    // show its lots after the time in which it answers wishes.
    for (const std::int32_t item : {COSTUME, MINUS, 0})
        rosa.say(BypassRequest{fmt::format("interface?auc_fav_add {} 0 0 {}", item, MONEY)});
    place.pass(25'000);
    EXPECT_FALSE(lots(rosa, "0").empty());
}

TEST(RealmEconomy, what_is_exchanged_costs_as_much_as_it_brings) {
    Place place(with("bag", "exchange"));
    Guest rosa(place, "Rosa");
    rosa.say(BypassRequest{"exchange"});
    const auto page = rosa.hears<ExchangePage>();
    ASSERT_TRUE(page);
    for (const Exchange& exchange : page->exchanges) {
        std::int64_t cost = 0, brings = 0;
        // Money counts at its face value. Other prices are widened before they are multiplied, as
        // a large pile could overflow 32 bits.
        for (const auto& pile : exchange.ingredients)
            cost += pile.id == MONEY ? pile.count : std::int64_t{price_of(pile.id)} * pile.count;
        for (const auto& pile : exchange.products)
            brings += value_of(pile.id, pile.enchant) * pile.count;
        // An ingredient with a negative id is no item, so such an exchange cannot be weighed in
        // money.
        const bool for_fame = exchange.ingredients[0].id < 0;
        EXPECT_TRUE(brings <= cost || for_fame) << exchange.id << ": " << brings << " for " << cost;
    }
}

TEST(RealmEconomy, what_is_made_is_worth_its_materials) {
    // Goes on until a number has no craft, so recipes must be numbered from 1 without gaps to be
    // checked.
    for (std::int32_t recipe = 1; const Craft* craft = craft_of(recipe); ++recipe) {
        std::int64_t cost = 0;
        for (const auto& [item, count] : craft->materials) cost += price_of(item) * count;
        // The chance lowers what a try is worth: two pieces of 1000 at 70 percent come to 1400,
        // and the materials must cost at least that.
        EXPECT_GE(cost, value_of(craft->product, 0) * craft->count * craft->chance / 100) << recipe;
    }
}

TEST(RealmEconomy, what_people_of_the_street_sell_brings_no_profit) {
    Place place(with("bag", "stores"));
    Guest rosa(place, "Rosa");
    for (Actor& keeper : place.world.actors()) {
        if (!keeper.info.private_store) continue;
        rosa.say(ActionRequest{{keeper.obj_id}});
        rosa.say(ActionRequest{{keeper.obj_id}});
        place.pass(60'000);
        const auto store = rosa.hears<SellingStore>();
        // Keepers who send no selling store, whatever else they do, are not weighed here.
        if (!store) continue;
        std::int64_t cost = 0, brings = 0;
        for (const auto& line : store->lines) {
            // A store that sells all at once is weighed with whole piles, any other with one piece
            // of each line.
            const int pieces = store->all_at_once ? line.count : 1;
            cost += std::int64_t{line.price} * pieces;
            brings += value_of(line.id, line.enchant) * pieces;
        }
        EXPECT_GE(cost, brings) << keeper.info.name;
    }
}

TEST(RealmEconomy, castles_want_only_so_much) {
    constexpr std::int32_t CASTLE = 1, SEEDS = 5018, CROP = 5075;
    Place place(with("bag", "manor"));
    Guest rosa(place, "Rosa");
    give(place.world, *rosa.self, MONEY, 100'000);
    std::set<std::int32_t> purses;
    for (int year = 0; year < 50; ++year) {
        // Each round buys a hundred seeds, lets them ripen and sells what has grown, if anything
        // has.
        rosa.say(SeedBuyRequest{CASTLE, {{SEEDS, 100}}});
        place.pass(31'000);
        const ItemRecord* crop = rosa.thing(CROP);
        if (crop) rosa.say(CropSellRequest{{{crop->obj, CROP, CASTLE, 100}}});
        // Noted after each round, so a peak in the middle counts even if the money is spent again
        // later.
        purses.insert(purse(*rosa.self));
    }
    // The set is sorted and its last entry is the highest purse. From the 100'000 she was given,
    // fifty harvests may not bring her to 150'000.
    EXPECT_LT(*purses.rbegin(), 150'000);
}

}  // namespace
}  // namespace kv::realm
