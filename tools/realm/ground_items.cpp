#include <map>
#include <memory>

#include "faces/coordinates.h"
#include "items/bag_messages.h"
#include "net/ground_item_messages.h"
#include "realm/bag.h"
#include "realm/features.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

struct Thing {
    std::int32_t id{}, count{};
    Vec3i pos{};
};
using Ground = std::map<std::int32_t, Thing>;  // by object

void show(const Actor& player, const Ground& ground) {
    for (const auto& [obj, thing] : ground)
        player.say(SpawnItem{obj, thing.id, thing.pos, thing.count > 1, thing.count});
}

}  // namespace

// Whoever reaches for something on the ground has it.
void add_ground_items(Scene& scene) {
    constexpr Thing THINGS[]{
        {57, 12'500, {90, -60, 0}}, {1060, 3, {140, -20, 0}}, {1, 1, {60, 120, 0}}};
    const auto ground = std::make_shared<Ground>();
    std::int32_t obj = 900'000;
    for (Thing thing : THINGS) {
        thing.pos += scene.start + Vec3i(0, 0, Z_OFFSET);  // they count from the start
        ground->emplace(obj++, thing);
    }
    scene.on_entry([ground](World&, Actor& player) { show(player, *ground); });
    scene.on<ActionRequest>([ground](World& world, Actor& player, const ActionRequest& action) {
        const auto thing = ground->extract(action.obj_id);
        if (thing.empty()) return;
        world.tell_all(ItemTaken{player.obj_id, action.obj_id});
        world.tell_all(DeleteObject{action.obj_id});
        give(world, player, thing.mapped().id, thing.mapped().count);
    });
    scene.on<DropItemRequest>([ground](World& world, Actor& player, const DropItemRequest& wish) {
        const ItemRecord* item = belonging(player, wish.obj);
        if (!item || item->equipped || wish.count < 1 || wish.count > item->count) return;
        const Thing thing{item->id, wish.count, world.place(player) + Vec3i(0, 0, Z_OFFSET)};
        remove(player, wish.obj, wish.count);
        const std::int32_t lies = world.new_obj_id();
        ground->emplace(lies, thing);
        world.tell_all(DropItem{.dropper = player.obj_id,
                                .obj_id = lies,
                                .item_id = thing.id,
                                .pos = thing.pos,
                                .count = thing.count});
    });
}

}  // namespace kv::realm
