#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/flow.h"
#include "skills/shortcut_bar.h"

// The shortcut bar under a finger.
namespace kv {

class World;
struct ItemRecord;

ShortcutBar& shown_bar(const World& world);
BarModel& bar_of(const World& world);
std::string describe(const Shortcut* shortcut);                         // type and id
std::string describe_slots(const World& world, int first, int second);  // and what lies there

// By the name under which the player arranges it, such as "pg2_up".
Control& bar_part(const World& world, std::string_view name);
ShortcutCell& find_cell(const World& world, int index);
// What lies in some slots, for a test that needs them and puts it back.
std::vector<std::optional<Shortcut>> held_shortcuts(const World& world, int first, int count);
void put_back(const World& world, int first, const std::vector<std::optional<Shortcut>>& shortcuts);
// The first with nothing in it that the player sees, from one of them to the other; or -1.
int free_cell(const World& world, int from, int to, int but = -1);

const ItemRecord* find_consumable(const World& world);  // potions first; neither money nor shots
std::int64_t count_of(const World& world, std::int32_t item);  // that are left in the bag

Flow hold(World& world, int cell);  // until it shows its menu
bool is_menu_open(const World& world);
void choose(const World& world, const char* text);  // in that menu
// The finger rests first, then slides. With a path, there is a picture before it is lifted.
Flow drag(World& world, Vec2 from, Vec2 to, std::string picture = {}, std::string lead = "[shot] ");
Flow drag_to_cell(World& world, std::int32_t item, int cell, std::string picture = {},
                  std::string lead = "[shot] ");  // of the bag

Flow told_to_server(World& world);

}  // namespace kv
