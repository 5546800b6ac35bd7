#include "trade/warehouse_messages.h"

#include "realm/bag.h"
#include "realm/features.h"
#include "realm/residents.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

// What the keeper holds for a player, by the names that he gives it.
struct Store {
    Items items;
};
constexpr int FEE = 30;  // for each thing

template <class List>
List list_of(Actor& player, const Items& items) {
    List list{{1, static_cast<std::int32_t>(owned(player, MONEY)), {}}};
    for (const auto& [obj, item] : items)
        if (!item.equipped) list.items.push_back({{item}, obj});
    return list;
}

void store(World& world, Actor& player, const DepositRequest& wish) {
    std::int64_t cost = FEE * std::ssize(wish.items);
    for (const auto& [obj, count] : wish.items) {
        const ItemRecord* item = belonging(player, obj);
        if (!item || item->equipped || count < 1 || count > item->count)
            return player.say(ActionRefused{});
        if (item->id == MONEY) cost += count;
    }
    if (owned(player, MONEY) < cost) return player.say(ActionRefused{});
    for (const auto& [obj, count] : wish.items) {
        const ItemRecord* found = belonging(player, obj);
        if (!found || count > found->count) continue;  // named twice
        ItemRecord item = *found;
        remove(player, obj, count);
        item.count = count;
        item.obj = world.new_obj_id();
        player.extra<Store>().items.set(item.obj, item);
    }
    take(player, MONEY, FEE * std::ssize(wish.items));
}

void fetch(World& world, Actor& player, const WithdrawalRequest& wish) {
    Items& stored = player.extra<Store>().items;
    for (const auto& [obj, count] : wish.items) {
        ItemRecord* item = stored.find(obj);
        if (!item || count < 1 || count > item->count) continue;
        ItemRecord& fetched = give(world, player, item->id, count);
        if (item->enchant > 0) {
            fetched.enchant = item->enchant;
            changed(player, fetched);
        }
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
        "<a action=\"bypass -h warehouse fetch\">I want my things</a></body></html>";
    scene.on<BypassRequest>([](World&, Actor& player, const BypassRequest& wish) {
        if (wish.command == "warehouse store")
            player.say(list_of<DepositList>(player, player.extra<Bag>().items));
        if (wish.command == "warehouse fetch")
            player.say(list_of<WithdrawalList>(player, player.extra<Store>().items));
    });
    scene.on<DepositRequest>(store);
    scene.on<WithdrawalRequest>(fetch);
}

}  // namespace kv::realm
