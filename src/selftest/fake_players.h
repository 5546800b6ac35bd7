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

// Rows of them before the player's character, of all peoples, in what the content has for them.
class DemoRows {
public:
    DemoRows(const World& world, int columns);

    const Vec3 start, forward;
    PlayerInfo player(int i, std::int32_t obj, std::string name) const;
    const std::vector<std::int32_t>& choice(VisualSlot slot) const { return choice_.at(slot); }

private:
    const int columns_;
    std::map<VisualSlot, std::vector<std::int32_t>> choice_;  // of items
};

void demo_crowd(World& world, int n);  // in place of the last one
void demo_crowd_clear(World& world);

}  // namespace kv
