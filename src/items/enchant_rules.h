#pragma once

#include "faces/item.h"

namespace kv {

class Node;

// What a scroll of enchanting may be offered for. The server has the last word.
bool can_enchant(const Node& from, std::int32_t scroll, const ItemRecord& item);

}  // namespace kv
