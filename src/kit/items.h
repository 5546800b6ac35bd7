#pragma once

#include <functional>
#include <string>

#include "faces/item.h"
#include "kit/palette.h"
#include "kit/widgets.h"

// How all windows name, show and count items. `from` is any node in the tree.
namespace kv {

// "+3 Лук Ветра"; also for what only looks like an item, such as fame.
std::string item_name(const Node& from, std::int32_t id, int enchant = 0);

const Items& inventory(const Node& from);
std::int64_t count_owned(const Items& items, std::int32_t id);  // without what is worn

// A line of a list with the item's picture and name.
struct ItemLine {
    std::int32_t id;
    int enchant = 0;
    std::string note = {};  // below the name
    std::string right = {};
    Colour note_colour = DIM;
};
ListRow& make_item_row(Node& parent, const ItemLine& item, std::function<void()> when_pressed = {});

// Asks how many of a pile; one alone needs no question. Starts with all of them by default.
void ask_count(Node& from, const ItemRecord& item, const std::string& title,
               std::function<void(std::int64_t)> on_done, std::int64_t start = -1);

}  // namespace kv
