#pragma once

#include <vector>

#include "faces/item.h"

namespace kv {

class Node;

enum class BagTab { all, gear, supplies, quest };
bool belongs(const ItemRecord& item, BagTab tab);

enum class BagOrder { as_it_came, type, grade, name };
// What is not worn, for a tab of the bag. `from`: any node in the tree.
std::vector<const ItemRecord*> sorted_bag(const Node& from, const Items& items, BagTab tab,
                                          BagOrder order);

// Of items with a grade: "d" is 1, "s" is 5; others are 0.
int grade_rank(std::string_view grade);

}  // namespace kv
