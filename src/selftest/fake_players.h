#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/base/flow.h"
#include "engine/base/geometry.h"
#include "figures/player_look.h"

namespace kv {

class World;
struct NpcInfo;
struct PlayerInfo;

// The most open one around; level, of length 1.
Vec3 free_direction(const World& world, Vec3 point);

struct Folk {
    int race = 0, sex = 0, base_class = 0;
};

// Tells of a player whom the server does not know: he stands there and wears nothing. Change what
// else he is to be, and have it heard: `feed(world, write(player))`. Such ids are negative.
PlayerInfo demo_char_info(std::int32_t obj, std::string name, Vec3 feet, const Folk& folk = {});
NpcInfo demo_npc_info(std::int32_t obj, std::int32_t npc, Vec3 feet, double height);  // half of it
Flow dressed(World& world);                                                           // all of them
void send_away(World& world, const std::vector<std::int32_t>& people);                // for good

using Wardrobe = std::map<VisualSlot, std::vector<std::int32_t>>;  // items
Wardrobe demo_wardrobe(const World& world);                        // what the content has of it

// Rows of them before the player's character, of all peoples, and dressed.
class DemoRows {
public:
    DemoRows(const World& world, Wardrobe wardrobe, int columns);

    const Vec3 start, forward;
    PlayerInfo player(int i, std::int32_t obj, std::string name) const;

private:
    const Wardrobe wardrobe_;
    const int columns_;
};

void demo_crowd(World& world, int n);  // in place of the last one
void demo_crowd_clear(World& world);

}  // namespace kv
