#pragma once

#include <array>
#include <string>

#include "faces/item.h"

// What takes part in an augmentation, and what comes of it.
namespace kv {

class Node;

using AugmentOptions = std::array<std::int32_t, 2>;  // 0: none

bool can_augment(const Node& from, const ItemRecord& item);
bool is_life_stone(const Node& from, const ItemRecord& item);

std::string options_summary(const Node& from, const AugmentOptions& options);  // in one line
// The first skill that they grant; "" when they grant none.
std::string granted_skill(const Node& from, const AugmentOptions& options);

}  // namespace kv
