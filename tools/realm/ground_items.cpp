#include "net/ground_item_messages.h"

#include "faces/coordinates.h"
#include "realm/features.h"
#include "realm/world.h"

namespace kv::realm {

// Whoever reaches for something on the ground has it.
void add_ground_items(Scene& scene) {
    static constexpr std::int32_t FIRST = 900'000;
    struct Item {
        std::int32_t id, count;
        Vec3i pos;  // counts from the start
    };
    static constexpr Item ITEMS[]{
        {57, 12'500, {90, -60, 0}}, {1060, 3, {140, -20, 0}}, {1, 1, {60, 120, 0}}};
    scene.on_entry([](World& world, Actor& player) {
        std::int32_t obj = FIRST;
        for (const auto& [id, count, pos] : ITEMS)
            player.say(SpawnItem{obj++, id, world.start() + pos + Vec3i(0, 0, Z_OFFSET), count > 1,
                                 count});
    });
    scene.on<ActionRequest>([](World& world, Actor& player, const ActionRequest& action) {
        if (action.obj_id < FIRST || action.obj_id >= FIRST + std::ssize(ITEMS)) return;
        world.tell_all(ItemTaken{player.obj_id, action.obj_id});
        world.tell_all(DeleteObject{action.obj_id});
    });
}

}  // namespace kv::realm
