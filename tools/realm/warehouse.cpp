/*
 * Lets a player leave things with a keeper, take them back, or send them to another of his own
 * characters. The keeper's links are answered with lists, and the requests that follow move item
 * records between the player's `Bag` and a `Store`. A `Store` is found by character id, so whoever
 * is sent freight need not be in the world. Storing and sending share put_away() and differ only
 * in the fee and in whose `Store` is filled.
 */
#include "trade/warehouse_messages.h"

#include <algorithm>

#include "realm/bag.h"
#include "realm/residents.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

// What the keeper holds for a player, by the names that he gives it.
struct Store {
    // The ids are drawn anew in put_away(), so part of a pile never shares an id with the rest
    // that stays in the bag.
    Items items;
};
constexpr int FEE = 30, FREIGHT_FEE = 1000;  // for each thing

template <class List>
List list_of(Actor& player, const Items& items) {
    List list{{1, static_cast<std::int32_t>(owned(player, MONEY)), {}}};
    for (const auto& [obj, item] : items)
        if (can_part_with(item)) list.items.push_back({{item}, obj});
    return list;
}

// Two passes: the first refuses the whole wish if one entry is wrong, the second moves things, so
// a refusal leaves bag and store untouched.
void put_away(World& world, Actor& player, const std::vector<ItemCount>& items, int fee,
              Store& store) {
    // Money that is put away must be there besides the fee: three things at 30 cost 90, and if one
    // of them is 500 coins, the player needs 590.
    std::int64_t cost = fee * std::ssize(items);
    for (const auto& [obj, count] : items) {
        const ItemRecord* item = belonging(player, obj);
        if (!item || !can_part_with(*item) || count < 1 || count > item->count)
            return player.say(ActionRefused{});
        if (item->id == MONEY) cost += count;
    }
    if (owned(player, MONEY) < cost) return player.say(ActionRefused{});
    for (const auto& [obj, count] : items) {
        const ItemRecord* found = belonging(player, obj);
        if (!found || count > found->count) continue;  // named twice
        // A copy, since remove() may do away with the record that `found` points to.
        ItemRecord item = *found;
        remove(player, obj, count);
        item.count = count;
        item.obj = world.new_obj_id();
        store.items.set(item.obj, item);
    }
    // Coins that were put away have left the bag above, so only the fee is still due.
    take(player, MONEY, fee * std::ssize(items));
}

void store(World& world, Actor& player, const DepositRequest& wish) {
    put_away(world, player, wish.items, FEE, player.extra<Store>());
}

// To another character of the player, who finds it in his warehouse.
void ask_receiver(Actor& player) {
    FreightReceivers all;
    for (const auto& [obj, name] : player.siblings) all.receivers.push_back({obj, name});
    player.say(all);
}

bool is_sibling(const Actor& player, std::int32_t character) {
    return std::ranges::any_of(player.siblings,
                               [character](const auto& it) { return it.first == character; });
}

void list_freight(World&, Actor& player, const FreightListRequest& wish) {
    if (!is_sibling(player, wish.receiver)) return player.say(ActionRefused{});
    FreightList list{wish.receiver, static_cast<std::int32_t>(owned(player, MONEY)), {}};
    for (const auto& [obj, item] : player.extra<Bag>().items)
        if (can_part_with(item)) list.items.push_back({{item}});
    player.say(list);
}

void send(World& world, Actor& player, const FreightRequest& wish) {
    // Checked here too, as this request names its receiver itself, whatever list was asked for
    // before.
    if (!is_sibling(player, wish.receiver)) return player.say(ActionRefused{});
    put_away(world, player, wish.items, FREIGHT_FEE, world.extra_of<Store>(wish.receiver));
}

void fetch(World& world, Actor& player, const WithdrawalRequest& wish) {
    Items& stored = player.extra<Store>().items;
    // Entries that do not fit are skipped and the others still served. The count shrinks at once,
    // so naming a pile of 10 twice with 6 yields 6, not 12.
    for (const auto& [obj, count] : wish.items) {
        ItemRecord* item = stored.find(obj);
        if (!item || count < 1 || count > item->count) continue;
        ItemRecord fetched = *item;
        fetched.count = count;
        give(world, player, fetched);
        item->count -= count;
        if (item->count == 0) stored.erase(obj);
    }
}

}  // namespace

void add_warehouse(Scene& scene) {
    Person& person = resident(scene, 30005);
    person.page =
        "<html><body>Nothing gets lost here. Some of it gets dusty.<br><br>"
        "<a action=\"bypass -h warehouse store\">Keep something for me</a><br>"
        "<a action=\"bypass -h warehouse fetch\">I want my things</a><br>"
        "<a action=\"bypass -h warehouse send\">Send something to another of mine</a>"
        "</body></html>";
    scene.on<BypassRequest>([](World&, Actor& player, const BypassRequest& wish) {
        if (wish.command == "warehouse store")
            player.say(list_of<DepositList>(player, player.extra<Bag>().items));
        if (wish.command == "warehouse send") ask_receiver(player);
        if (wish.command == "warehouse fetch")
            player.say(list_of<WithdrawalList>(player, player.extra<Store>().items));
    });
    scene.on<DepositRequest>(store);
    scene.on<WithdrawalRequest>(fetch);
    scene.on<FreightListRequest>(list_freight);
    scene.on<FreightRequest>(send);
}

}  // namespace kv::realm
