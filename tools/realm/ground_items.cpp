/*
 * Keeps what lies on the ground in one map that the handlers share. Things get there at the start,
 * when a player drops them and when a beast falls to a player; they leave it when somebody picks
 * them up. Whoever wants one walks there first, so the map is asked again on arrival.
 */
#include <map>
#include <memory>

#include "activities/pet_messages.h"
#include "faces/coordinates.h"
#include "kit/bag_messages.h"
#include "net/ground_item_messages.h"
#include "realm/bag.h"
#include "realm/party.h"
#include "realm/pets.h"
#include "realm/world.h"

namespace kv::realm {
namespace {

struct Thing {
    ItemRecord item;
    Vec3i pos{};
};
using Ground = std::map<std::int32_t, Thing>;  // by object

void show(const Actor& player, const Ground& ground) {
    // A thing counts as stackable here when there is more than one of it.
    for (const auto& [obj, thing] : ground)
        player.say(
            SpawnItem{obj, thing.item.id, thing.pos, thing.item.count > 1, thing.item.count});
}

void drop(World& world, const Actor& dropper, Ground& ground, const ItemRecord& item) {
    // Things lie Z_OFFSET above the ground position, and the walks to them take it off again.
    const Thing thing{item, world.place(dropper) + Vec3i(0, 0, Z_OFFSET)};
    const std::int32_t obj = world.new_obj_id();
    ground.emplace(obj, thing);
    world.tell_all(DropItem{.dropper = dropper.obj_id,
                            .obj_id = obj,
                            .item_id = item.id,
                            .pos = thing.pos,
                            .stackable = item.count > 1,
                            .count = item.count});
}

}  // namespace

// Beasts leave some silver. Whoever reaches for something on the ground goes there and has it.
void add_ground_items(Scene& scene) {
    constexpr Thing THINGS[]{{{.id = MONEY, .count = 125}, {90, -60, 0}},
                             {{.id = 1060, .count = 3}, {140, -20, 0}},
                             {{.id = 1}, {-70, -140, 0}}};
    const auto ground = std::make_shared<Ground>();
    // The first things get 900000 to 900002; what is dropped later gets its number from the world.
    std::int32_t obj = 900'000;
    for (Thing thing : THINGS) {
        // The places in the list are offsets from the village.
        thing.pos += VILLAGE + Vec3i(0, 0, Z_OFFSET);
        ground->emplace(obj++, thing);
    }
    scene.on_entry([ground](World&, Actor& player) { show(player, *ground); });
    scene.on<Appearing>(
        [ground](World&, Actor& player, const Appearing&) { show(player, *ground); });
    const auto pick_up = [ground](World& world, Actor& player, std::int32_t wanted) {
        // Taking it out of the map and looking whether it was there are one step, so of two who
        // arrive only the first gets it.
        const auto thing = ground->extract(wanted);
        if (thing.empty()) return;  // somebody was faster
        world.tell_all(ItemTaken{player.obj_id, wanted});
        world.tell_all(DeleteObject{wanted});
        share(world, player, thing.mapped().item);
    };
    scene.on<ActionRequest>([=](World& world, Actor& player, const ActionRequest& action) {
        const auto thing = ground->find(action.obj_id);
        if (thing == ground->end() || player.info.hp <= 0) return;
        // Carries the object number rather than the entry found now, which may be gone before he
        // arrives.
        world.walk(player, thing->second.pos - Vec3i(0, 0, Z_OFFSET),
                   [=](World& here, Actor& finder) { pick_up(here, finder, action.obj_id); });
    });
    scene.on<PetPickUp>([=](World& world, Actor& player, const PetPickUp& wish) {
        const auto thing = ground->find(wish.item);
        Actor* pet = pet_of(world, player);
        if (thing == ground->end() || !pet) return;
        // The pet does the walking, but its owner gets the thing. He is looked up again on
        // arrival, as he may have left.
        world.walk(*pet, thing->second.pos - Vec3i(0, 0, Z_OFFSET),
                   [=, owner = player.obj_id](World& here, Actor&) {
                       if (Actor* finder = here.find(owner)) pick_up(here, *finder, wish.item);
                   });
    });
    scene.on<DropItemRequest>([ground](World& world, Actor& player, const DropItemRequest& wish) {
        const ItemRecord* item = belonging(player, wish.obj);
        if (!item || !can_part_with(*item) || wish.count < 1 || wish.count > item->count) return;
        // Copied before the removal, which may take away the record that the pointer leads to.
        ItemRecord dropped = *item;
        dropped.count = wish.count;
        remove(player, wish.obj, wish.count);
        drop(world, player, *ground, dropped);
    });
    scene.on_fall([ground](World& world, Actor& winner, Actor& loser) {
        // The silver equals the most hp the beast can have: one with 600 leaves 600. Falls of
        // players leave nothing, nor do those won by somebody without a client.
        if (winner.line && loser.person.npc_id)
            drop(world, loser, *ground, {.id = MONEY, .count = loser.info.max_hp});
    });
}

}  // namespace kv::realm
