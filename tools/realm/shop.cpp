#include "trade/shop_messages.h"

#include <algorithm>

#include "realm/bag.h"
#include "realm/features.h"
#include "realm/residents.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

struct Price {
    std::int32_t item, price;
};
constexpr Price PRICES[]{
    {1060, 60},    {1061, 180},  {726, 90},     {728, 240},  {736, 400},  {17, 2},     {1835, 8},
    {1463, 16},    {2510, 24},   {955, 12'000}, {956, 4500}, {1, 800},    {2, 3400},   {120, 2100},
    {177, 68'000}, {396, 900},   {397, 650},    {398, 2600}, {399, 1900}, {400, 700},  {846, 1500},
    {878, 1200},   {2375, 5000}, {1864, 30},    {2130, 700}, {166, 2500}, {190, 2500}, {214, 3000},
    {69, 40},      {237, 40},    {405, 45},     {573, 45},   {117, 50},   {285, 50},   {453, 55}};
constexpr std::int32_t LIST = 3000202;
constexpr int MOST = 5000;  // that she has of each

const Price* price_of(std::int32_t item) {
    const auto* found = std::ranges::find(PRICES, item, &Price::item);
    return found == std::end(PRICES) ? nullptr : found;
}

void offer(Actor& player) {
    BuyList list{{purse(player), LIST, {}}};
    for (const auto& [item, price] : PRICES) {
        Ware& ware = list.wares.emplace_back();
        ware.id = item;
        ware.price = price;
    }
    player.say(list);
}

void ask_for_things(Actor& player) {
    SellList list{{purse(player), 0, {}}};
    for (const auto& [obj, item] : player.extra<Bag>().items)
        if (item.id != MONEY && !item.equipped) list.wares.push_back({{item}, worth(item.id)});
    player.say(list);
}

void sell(World& world, Actor& player, const BuyRequest& wish) {
    std::int64_t cost = 0;
    for (const auto& [item, count] : wish.lines) {
        const Price* price = price_of(item);
        if (!price || count < 1 || count > MOST) return player.say(ActionRefused{});
        cost += std::int64_t{price->price} * count;
    }
    if (wish.list != LIST || !pay(player, cost)) return player.say(ActionRefused{});
    for (const auto& [item, count] : wish.lines) give(world, player, item, count);
}

void buy(World& world, Actor& player, const SellRequest& wish) {
    for (const auto& [obj, id, count] : wish.lines) {
        const ItemRecord* item = belonging(player, obj);
        if (!item || item->equipped || item->id == MONEY || count < 1 || count > item->count)
            continue;
        const std::int64_t earned = std::int64_t{worth(item->id)} * count;
        remove(player, obj, count);
        give(world, player, MONEY, earned);
    }
}

}  // namespace

// She gives half of what she takes.
std::int32_t worth(std::int32_t item) {
    const Price* price = price_of(item);
    return price ? price->price / 2 : 5;
}

void add_shop(Scene& scene) {
    Person& person = resident(scene, 30002);
    person.says = {"Amber! It remembers a warmer sea."};
    person.page =
        "<html><body>Amber is for the eyes. For the road I have better things.<br><br>"
        "<a action=\"bypass -h shop buy\">Show me what you sell</a><br>"
        "<a action=\"bypass -h shop sell\">I have something for you</a></body></html>";
    scene.on<BypassRequest>([](World&, Actor& player, const BypassRequest& wish) {
        if (wish.command == "shop buy") offer(player);
        if (wish.command == "shop sell") ask_for_things(player);
    });
    scene.on<BuyRequest>(sell);
    scene.on<SellRequest>(buy);
}

}  // namespace kv::realm
