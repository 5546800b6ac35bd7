/*
 * Runs the village merchants: each one's page carries two links, which ask for his wares or for
 * the player's own sellable things. The BuyRequest or SellRequest that follows is carried out by
 * sell() or buy(), both named from the merchant's side. They work out the money again from
 * price_of() and worth(), so the prices in the lists only inform the player. SHOPS and PRICES are
 * constant, and what changes is the player's bag and purse.
 */
#include "trade/shop_messages.h"

#include <fmt/format.h>

#include <algorithm>

#include "realm/bag.h"
#include "realm/refusals.h"
#include "realm/residents.h"
#include "realm/world.h"
#include "sampleworld/item_kinds.h"
#include "sampleworld/tables.h"

namespace kv::realm {
namespace {

struct Price {
    std::int32_t item, price;
};
// Of things that their kind doesn't tell it of.
constexpr Price PRICES[]{
    {1060, 60},     {1061, 180},      {65, 30},       {727, 120},    {726, 90},
    {728, 240},     {736, 400},       {17, 2},        {1835, 8},     {1463, 16},
    {2510, 24},     {1464, 36},       {2511, 50},     {955, 3600},   {956, 1300},
    {951, 34'400},  {952, 13'200},    {947, 250'000}, {948, 90'000}, {729, 800'000},
    {730, 300'000}, {959, 2'000'000}, {960, 800'000}, {2375, 5000},  {5575, 250},
    {2130, 700},    {2131, 1500},     {2132, 3000},   {2133, 6000},  {2134, 12'000},
    {2515, 25},     {8723, 3000},     {6519, 12},     {6535, 10},    {3470, 1'000'000}};
constexpr int MOST = 5000, MOST_GEAR = 100;  // that a merchant has of each

struct Shop {
    int npc;
    // Goes out in BuyList and comes back in BuyRequest, where sell() finds the shop by it, so no
    // two shops may share a number.
    std::int32_t list;
    std::vector<std::int32_t> wares;
    const char *says, *greeting;
};
const std::vector<Shop> SHOPS{
    {30002,
     3000202,
     {1060, 1061, 726,  728, 736, 17,   1835, 1463, 2510, 955,  956,  1,    2,    120,
      177,  396,  397,  398, 399, 400,  846,  878,  2375, 5575, 1864, 2130, 2131, 2132,
      2133, 2134, 8723, 166, 190, 5014, 21,   45,   69,   93,   117,  141,  165,  189},
     "Amber! It remembers a warmer sea.",
     "Amber is for the eyes. For the road I have better things."},
    {30007,
     3000702,
     {65, 1060, 727, 1061, 726, 728},
     "Fresh yarrow. It was fresh when I cut it.",
     "Don't touch the green jar."},
    {30061,
     3006102,
     {374, 375, 376, 373, 372, 377, 62, 63, 64, 1094, 113},
     "Linen that has never been to sea!",
     "You are dressed for the weather of some other place. Sit, no, don't sit on that."},
    {30063,
     3006302,
     {2515, 6519, 6535},
     "Fish! It was surprised, too.",
     "Dried for the wolf, soaked for yourself. Never the other way round.<br><br>And if you would "
     "rather catch your own, I have what the fish thinks it wants."},
    {30068,
     3006802,
     {65, 1060, 727, 1061, 726, 728},
     "Pots! The holes are on the inside.",
     "The pots are mine, what is in them comes from Undina. So do the corks. Keep the corks in."}};

const Shop* shop_of(World& world, const Actor& player) {  // null: he talks to somebody else
    const Actor* keeper = world.find(player.target);
    // Without a target it looks for 0, which no shop has as its npc, so the result is null just as
    // for somebody who keeps no shop.
    const auto shop = std::ranges::find(SHOPS, keeper ? keeper->person.npc_id : 0, &Shop::npc);
    return shop == SHOPS.end() ? nullptr : &*shop;
}

void offer(Actor& player, const Shop& shop) {
    BuyList list{{purse(player), shop.list, {}}};
    for (const std::int32_t item : shop.wares) {
        Ware& ware = list.wares.emplace_back();
        ware.id = item;
        ware.price = price_of(item);
    }
    player.say(list);
}

void ask_for_things(Actor& player) {
    SellList list{{purse(player), 0, {}}};
    // Makes the same tests on the thing that buy() makes again when the request comes.
    for (const auto& [obj, item] : player.extra<Bag>().items)
        if (item.id != MONEY && can_part_with(item) && worth(item.id) > 0)
            list.wares.push_back({{item}, worth(item.id)});
    player.say(list);
}

void sell(World& world, Actor& player, const BuyRequest& wish) {
    const auto shop = std::ranges::find(SHOPS, wish.list, &Shop::list);
    if (shop == SHOPS.end()) return player.say(ActionRefused{});
    std::int64_t cost = 0;
    // Every line is checked before anything is paid, so one bad line refuses the whole purchase
    // and nothing changes hands.
    for (const auto& [item, count] : wish.lines) {
        if (std::ranges::count(shop->wares, item) == 0 || count < 1)
            return player.say(ActionRefused{});
        if (count > (body_of(item) ? MOST_GEAR : MOST)) return refuse(player, TOO_MANY);
        // Widened before the product is made: 5000 pieces at 1,000,000 would not fit into 32 bits.
        cost += std::int64_t{price_of(item)} * count;
    }
    if (!pay(player, cost)) return player.say(ActionRefused{});
    for (const auto& [item, count] : wish.lines) give(world, player, item, count);
}

void buy(World& world, Actor& player, const SellRequest& wish) {
    // Each line stands alone: a bad one is skipped and the others are still bought. The bag is
    // asked anew each time, so a second line for the same object sees what the first has left of
    // it.
    for (const auto& [obj, id, count] : wish.lines) {
        const ItemRecord* item = belonging(player, obj);
        if (!item || !can_part_with(*item) || item->id == MONEY || worth(item->id) == 0 ||
            count < 1 || count > item->count)
            continue;
        // Worked out before remove(), since item may not outlive the last piece.
        const std::int64_t earned = std::int64_t{worth(item->id)} * count;
        remove(player, obj, count);
        give(world, player, MONEY, earned);
    }
}

// Somebody has it for whoever asks, as often as he asks.
bool is_given_away(std::int32_t item) {
    constexpr std::int32_t ROD = 6529, LURE = 6519, CHARGE = 6535, FISH = 2515;
    // What can be had for nothing has to be worth nothing here, or it could be turned into money
    // without end. The range of dyes leaves out its upper end.
    return item == ROD || item == LURE || item == CHARGE || item == FISH ||
           (sample::FIRST_DYE <= item && item < sample::FIRST_DYE + sample::DYES);
}

}  // namespace

std::int32_t price_of(std::int32_t item) {
    constexpr std::int32_t TRIFLE = 10, MATERIAL = 40, RECIPE = 2500;
    // Folds the items of a row onto its first one, so that one entry in PRICES serves them all.
    for (const sample::Row& row : sample::ROWS)  // they cost the same
        if (row.first <= item && item <= row.last) item = row.first;
    const auto* known = std::ranges::find(PRICES, item, &Price::item);
    if (known != std::end(PRICES)) return known->price;
    const auto* kind = sample::sort_of(item).kind;
    if (!kind) return TRIFLE;
    // The order of these tests counts: a recipe whose type is etc costs 2500 and not 40.
    if (kind->icon == "recipe") return RECIPE;
    if (kind->type == "etc") return MATERIAL;
    return 10 * sample::merit_of(item);
}

// They give half of what they take.
std::int32_t worth(std::int32_t item) { return is_given_away(item) ? 0 : price_of(item) / 2; }

// Each step of enchantment adds a tenth of the plain price. The division comes last so that no
// fraction is lost early: 3600 at +3 gives 3600 * 13 / 10 = 4680.
std::int64_t price_of(std::int32_t item, int enchant) {
    return std::int64_t{price_of(item)} * (10 + enchant) / 10;
}

// The full price, where worth() gives half of the plain one.
std::int64_t value_of(std::int32_t item, int enchant) {
    return is_given_away(item) ? 0 : price_of(item, enchant);
}

void add_shop(Scene& scene) {
    for (const Shop& shop : SHOPS) {
        Person& keeper = resident(scene, shop.npc);
        keeper.says = {shop.says};
        // The two commands in the links are compared word for word by the BypassRequest handler
        // below, so both places have to change together.
        keeper.page = fmt::format(
            "<html><body>{}<br><br><a action=\"bypass -h shop buy\">Show me what you sell</a><br>"
            "<a action=\"bypass -h shop sell\">I have something for you</a></body></html>",
            shop.greeting);
    }
    scene.on<BypassRequest>([](World& world, Actor& player, const BypassRequest& wish) {
        const Shop* shop = shop_of(world, player);
        // If his target keeps no shop, he is shown the wares of the first one.
        if (wish.command == "shop buy") offer(player, shop ? *shop : SHOPS.front());
        if (wish.command == "shop sell") ask_for_things(player);
    });
    scene.on<BuyRequest>(sell);
    scene.on<SellRequest>(buy);
}

}  // namespace kv::realm
