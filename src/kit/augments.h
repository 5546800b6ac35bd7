#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "faces/item.h"

// What augmentation has added to an item: up to two options, known by their numbers, 0 for none.
// `from` is any node in the tree.
namespace kv {

class Node;

inline bool is_augmented(const ItemRecord& item) { return item.aug1 != 0 || item.aug2 != 0; }

// As in AUGMENT_OPTIONS; "" when there is no such option.
std::string_view augment_option(std::int32_t option);

// For the player. Lines that begin with a blank describe the skill above them.
std::vector<std::string> augment_lines(const Node& from, std::int32_t option);
std::vector<std::string> augment_lines(const Node& from, const ItemRecord& item);

// The first skill that an option grants; "" when it grants none.
std::string augment_skill(const Node& from, std::int32_t option);

}  // namespace kv
