/*
 * Makes up players and NPCs that the server knows nothing of, in the form of the server's own
 * messages. A message starts out plain; DemoRows then adds a place, a people and clothes, the
 * latter from a wardrobe sifted by item type. The crowd is fed to the world like real news, and
 * its size is left with the world, so that clearing can count through the same ids. Places are
 * reckoned from the player's own character, so he must be there first.
 */
#include "selftest/fake_players.h"

#include <array>
#include <glm/geometric.hpp>

#include "engine/base/log.h"
#include "faces/coordinates.h"
#include "figures/appearance.h"
#include "net/actor_info.h"
#include "net/world_messages.h"
#include "selftest/self_test.h"
#include "world/entities.h"
#include "world/figure_loader.h"
#include "world/world.h"

namespace kv {
namespace {

constexpr std::int32_t FIRST_OF_CROWD = -5000;  // the others follow downwards

// Kept as an extra of the world; the ids follow from the count, so nothing else need be
// remembered.
struct DemoCrowd {
    int count;
};

// Candidates for one slot; those whose type in the content differs from kind are dropped before
// use.
struct Garb {
    VisualSlot slot;
    const char* kind;
    std::vector<std::int32_t> items;
};
const std::array GARBS{
    Garb{SLOT_CHEST, "armor", {6373, 6379, 6383, 2382, 365, 2381, 358, 2406, 2400, 356, 2384, 374}},
    Garb{SLOT_LEGS, "armor", {6374, 6380, 388, 2383, 359, 2389}},
    Garb{SLOT_GLOVES, "armor", {6375, 6381, 6385, 2394, 5765, 5766}},
    Garb{SLOT_FEET, "armor", {6376, 6382, 6386, 2395, 5772, 5773}},
    Garb{SLOT_RHAND, "weapon", {6364, 6365, 6366, 6367, 6368, 6369, 6579, 7575, 81, 151, 5706}},
};

// Sex alternates, so even places hold sex 0 and odd ones sex 1; DemoRows::player goes round the
// ten.
constexpr std::array DEMO_RACES{Folk{0, 0, 0},  Folk{0, 1, 10}, Folk{1, 0, 18}, Folk{1, 1, 25},
                                Folk{2, 0, 31}, Folk{2, 1, 38}, Folk{3, 0, 44}, Folk{3, 1, 49},
                                Folk{4, 0, 53}, Folk{4, 1, 53}};

// Works on its own copy of the list, so GARBS stays whole.
std::vector<std::int32_t> items_of_kind(const Appearance& look, std::vector<std::int32_t> items,
                                        std::string_view kind) {
    std::erase_if(items, [&](auto id) { return (*look.item_entry(id))["type"].text() != kind; });
    return items;
}

// How far it is to a wall, or to where the ground ends.
float open_way(const Terrain& terrain, Vec3 point, Vec3 way) {
    constexpr float REACH = 30;
    const Vec3 eyes(0, 1.2f, 0);
    const auto wall = terrain.cast(point + eyes, way * REACH);
    const float free = wall ? glm::distance(point + eyes, wall->point) : REACH;
    for (float distance = 1; distance < free; ++distance) {
        // The probe reaches from 1.2 above the last known ground to 1.2 below it. Since point.y
        // follows each hit, a long slope passes, while a sudden deeper drop ends the way.
        const auto ground = terrain.cast(point + way * distance + eyes, -2.0f * eyes);
        if (!ground) return distance;
        point.y = ground->point.y;
    }
    return free;
}

}  // namespace

// Tries 16 ways, evenly spread over a whole turn. Of equals the first wins, and if none has any
// room the answer stays +x, so the result is of length 1 in any case.
Vec3 free_direction(const World& world, Vec3 point) {
    constexpr int DIRECTIONS = 16;
    Vec3 best{1, 0, 0};
    float most = 0;
    for (int k = 0; k < DIRECTIONS; ++k) {
        const float angle = static_cast<float>(k) * static_cast<float>(turn::WHOLE) / DIRECTIONS;
        const Vec3 way{std::cos(angle), 0, std::sin(angle)};
        const float free = open_way(world.terrain, point, way);
        if (free <= most) continue;
        most = free;
        best = way;
    }
    log::print("store demo: free direction {:.0f} m", most);
    return best;
}

PlayerInfo demo_char_info(std::int32_t obj, std::string name, Vec3 feet, const Folk& folk) {
    // Read with at(), so a race outside 0 to 4 throws.
    constexpr std::array HEIGHTS{26, 28, 27, 30, 21};  // by race; half of the whole
    PlayerInfo player;
    player.pos = scene_to_server(feet) + Vec3i(0, 0, Z_OFFSET);
    player.obj_id = obj;
    player.name = std::move(name);
    player.name_color = 0xFFFFFF;
    player.race = folk.race;
    player.sex = folk.sex;
    player.base_class = folk.base_class;
    player.patk_spd = 300;
    player.run_spd = 120;
    player.walk_spd = 80;
    player.swim_run_spd = player.swim_walk_spd = 50;
    player.move_mult = 1;
    player.col_radius = 8;
    player.col_height = HEIGHTS.at(static_cast<std::size_t>(folk.race));
    // Ids are negative here, and % keeps the sign; adding kinds brings the result into range. For
    // -5003 and 5 kinds: -3, then 2.
    const auto share = [obj](int kinds) { return (obj % kinds + kinds) % kinds; };
    player.hair_style = share(5);
    player.hair_color = share(3);
    player.face = share(2);
    return player;
}

// npc comes without NPC_ID_BASE, which is added here.
NpcInfo demo_npc_info(std::int32_t obj, std::int32_t npc, Vec3 feet, double height) {
    return {.obj_id = obj,
            .npc_id = NPC_ID_BASE + npc,
            .pos = scene_to_server(feet) + Vec3i(0, 0, Z_OFFSET),
            .patk_spd = 300,
            .run_spd = 120,
            .walk_spd = 80,
            .swim_run_spd = 120,
            .swim_walk_spd = 80,
            .move_mult = 1,
            .col_radius = 8,
            .col_height = height};
}

// Gives up waiting for figures after 15 seconds and goes on regardless, with one more second to
// settle.
Flow dressed(World& world) {
    co_await until([&world] { return world.entities.figures.waiting() == 0; }, 15'000);
    co_await seconds(1);
}

// The objects are deleted first, and only then are the parked ones forgotten.
void send_away(World& world, const std::vector<std::int32_t>& people) {
    for (const std::int32_t obj : people) feed(world, write(DeleteObject{obj}));
    world.entities.forget_parked();
}

Wardrobe demo_wardrobe(const World& world) {
    Wardrobe wardrobe;
    for (const Garb& garb : GARBS)
        wardrobe[garb.slot] = items_of_kind(world.service<Appearance>(), garb.items, garb.kind);
    return wardrobe;
}

// start is declared before forward, and members are set up in that order; forward needs it.
// columns must not be 0, as player() divides by it.
DemoRows::DemoRows(const World& world, Wardrobe wardrobe, int columns)
    : start(world.entities.own.at()),
      forward(free_direction(world, start)),
      wardrobe_(std::move(wardrobe)),
      columns_(columns) {}

// With 20 columns, number 25 stands in row 1, column 5 - 10 = -5: 4.6 ahead of start and 6.5 to
// the side.
PlayerInfo DemoRows::player(int i, std::int32_t obj, std::string name) const {
    const Vec3 side{-forward.z, 0, forward.x};
    const auto row = static_cast<float>(i / columns_),
               column = static_cast<float>(i % columns_) - static_cast<float>(columns_) / 2;
    const auto index = static_cast<std::size_t>(i);
    PlayerInfo player = demo_char_info(obj, std::move(name),
                                       start + forward * (3 + row * 1.6f) + side * column * 1.3f,
                                       DEMO_RACES[index % DEMO_RACES.size()]);
    // Slots without a fitting item stay bare. Legs are dressed for even numbers only, so both
    // looks appear.
    for (const auto& [slot, items] : wardrobe_)
        if (!items.empty() && (slot != SLOT_LEGS || i % 2 == 0))
            player.paperdoll[slot] = items[index % items.size()];
    return player;
}

// The old crowd goes first, even if there is no character to place a new one by.
void demo_crowd(World& world, int n) {
    demo_crowd_clear(world);
    if (!world.avatar()) return;
    const DemoRows rows(world, demo_wardrobe(world), 20);
    for (int i = 0; i < n; ++i)
        feed(world, write(rows.player(i, FIRST_OF_CROWD - i, fmt::format("Player{}", i))));
    world.set_extra(DemoCrowd{n});
}

// Without a crowd the loop does nothing, so this may be called at any time.
void demo_crowd_clear(World& world) {
    const auto* crowd = world.extra<DemoCrowd>();
    for (int i = 0; crowd && i < crowd->count; ++i)
        feed(world, write(DeleteObject{FIRST_OF_CROWD - i}));
    world.drop_extra<DemoCrowd>();
    world.entities.forget_parked();
}

}  // namespace kv
