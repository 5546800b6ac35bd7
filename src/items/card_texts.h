#pragma once

#include <string>

#include "faces/item.h"

// What the card of an item in the bag says, besides its name, its time and its bonuses.
namespace kv {

class Node;

std::string card_facts(const Node& from, const ItemRecord& item);  // "Количество: 12   Меч надето"
std::string card_story(const Node& from, const ItemRecord& item);  // lines

}  // namespace kv
