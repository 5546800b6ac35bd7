#pragma once

#include <string>
#include <vector>

#include "engine/render/runs.h"
#include "faces/item.h"

// What an item gives as a part of a set of armour, or as a rare one.
namespace kv {

class Node;

using WornItems = std::vector<std::int32_t>;  // kinds of all that the player wears
WornItems worn_items(const Items& inventory);

bool has_bonuses(std::int32_t item);
const char* set_bonus(const WornItems& worn);  // in force, Russian; "" for none

// For a `RichText`, in the player's language; empty when there is nothing to tell.
std::vector<TextRun> item_bonuses(const Node& from, std::int32_t item, const WornItems& worn,
                                  float size = 16);

}  // namespace kv
