#pragma once

#include <cstdint>

namespace kv {

class Node;

// Tells in a window of its own what an item is and can do.
void show_item_info(Node& from, std::int32_t id, int enchant = 0);

// The same texts, below each other in a column.
void write_item_info(Node& column, std::int32_t id);

}  // namespace kv
