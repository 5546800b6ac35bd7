#pragma once

#include <string>

#include "engine/base/flow.h"
#include "skills/shortcut_bar.h"

// The shortcut bar under a finger.
namespace kv {

struct ItemRecord;

BarModel& bar_of(const Node& root);
std::string describe(const Shortcut* shortcut);                       // type and id
std::string describe_slots(const Node& root, int first, int second);  // and what lies there

// By the name under which the player arranges it, such as "pg2_up".
Control& bar_part(const Node& root, std::string_view name);
ShortcutCell& find_cell(const Node& root, int index);
// The first with nothing in it that the player sees, from one of them to the other; or -1.
int free_cell(const Node& root, int from, int to, int but = -1);

const ItemRecord* find_consumable(const Node& root);  // potions first; neither money nor shots
std::int64_t count_of(const Node& root, std::int32_t item);  // that are left in the bag

Flow hold(Node& root, int cell);  // until it shows its menu
bool is_menu_open(const Node& root);
void choose(const Node& root, const char* text);  // in that menu
// The finger rests first, then slides. With a path, there is a picture before it is lifted.
Flow drag(Node& root, Vec2 from, Vec2 to, std::string picture = {}, std::string lead = "[shot] ");
Flow drag_to_cell(Node& root, std::int32_t item, int cell, std::string picture = {},
                  std::string lead = "[shot] ");  // of the bag

Flow told_to_server(Node& root);

}  // namespace kv
