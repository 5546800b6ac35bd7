/*
 * Trades fixed sets of items for others. The bypass command sends the client a page made from
 * OFFERS, and its request comes back with the number of an offer and how often it is wanted. That
 * number is the place in OFFERS, counted from 1, and both page and exchange rely on it.
 */
#include <algorithm>

#include "realm/bag.h"
#include "realm/residents.h"
#include "realm/world.h"
#include "trade/exchange_messages.h"

namespace kv::realm {
namespace {

constexpr std::int32_t LIST = 3000401;
constexpr int MOST = 999'999;  // at once

struct Pile {
    std::int32_t item, count = 1;
    std::uint16_t enchant = 0;
};
struct Offer {
    std::vector<Pile> gives, takes;
};
// What the player gets stands first, what he pays second: the fifth offer gives 4 of 1061 and 2 of
// 728 for 20 of 1060. A third number is the enchantment. No item may stand twice among the things
// paid, since exchange checks each pile by itself.
const std::vector<Offer> OFFERS{
    {{{1464, 100}}, {{1463, 200}, {MONEY, 500}}},
    {{{2511, 100}}, {{2510, 200}, {MONEY, 500}}},
    {{{951}}, {{955, 4}, {MONEY, 20'000}}},
    {{{952}}, {{956, 4}, {MONEY, 8000}}},
    {{{1061, 4}, {728, 2}}, {{1060, 20}}},
    {{{120, 1, 3}}, {{120}, {955, 3}, {MONEY, 5000}}},
    {{{177, 1, 4}}, {{5575, 300}}},
    {{{1864}}, {{MONEY, 10}}},
};

ExchangePage page() {
    ExchangePage page{.list = LIST, .last = true};
    for (const Offer& offer : OFFERS) {
        Exchange& exchange = page.exchanges.emplace_back();
        // The new entry is already counted, so the first offer gets 1.
        exchange.id = static_cast<std::int32_t>(page.exchanges.size());
        for (const auto& [item, count, enchant] : offer.gives)
            exchange.products.push_back({{item}, body_of(item), 5, count, enchant});
        for (const auto& [item, count, enchant] : offer.takes)
            exchange.ingredients.push_back({{item}, 5, count, enchant});
    }
    return page;
}

void exchange(World& world, Actor& player, const ExchangeRequest& wish) {
    // With eight offers, 1 to 8 are valid. The lower bound keeps the index below from becoming -1.
    const bool known = wish.list == LIST && wish.exchange > 0 &&
                       wish.exchange <= std::ssize(OFFERS) && wish.amount > 0 &&
                       wish.amount <= MOST;
    if (!known) return player.say(ActionRefused{});
    const Offer& offer = OFFERS[wish.exchange - 1];
    // All piles are checked before the first is taken, so whoever lacks one thing loses nothing.
    // The product needs 64 bits: 20'000 silver times 999'999 is nearly twenty billion.
    const bool pays = std::ranges::all_of(offer.takes, [&](const Pile& pile) {
        return owned(player, pile.item) >= std::int64_t{pile.count} * wish.amount;
    });
    if (!pays) return player.say(ActionRefused{});
    for (const Pile& pile : offer.takes)
        take(player, pile.item, std::int64_t{pile.count} * wish.amount);
    for (const Pile& pile : offer.gives) {
        if (pile.enchant == 0) {
            give(world, player, pile.item, std::int64_t{pile.count} * wish.amount);
            continue;
        }
        // An enchantment belongs to a single item, so these are given one by one: an amount of 3
        // makes three turns. The pile's count is not used here, so an enchanted pile has to have
        // count 1.
        for (int i = 0; i < wish.amount; ++i) {
            ItemRecord& item = give(world, player, pile.item);
            item.enchant = pile.enchant;
            changed(player, item);
        }
    }
}

}  // namespace

void add_exchange(Scene& scene) {
    Person& person = resident(scene, 30004);
    person.page =
        "<html><body>Silver is patient. Things are not: they want to become other "
        "things.<br><br>"
        "<a action=\"bypass -h exchange\">Let me see</a></body></html>";
    scene.on<BypassRequest>([](World&, Actor& player, const BypassRequest& wish) {
        if (wish.command == "exchange") player.say(page());
    });
    scene.on<ExchangeRequest>(exchange);
}

}  // namespace kv::realm
