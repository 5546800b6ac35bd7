#pragma once

#include <vector>

#include "engine/base/value.h"

namespace kv {

class Appearance;
class Node3D;

// A cloak as the server tells of it.
struct EnchantedCloak {
    int id = 0, enchant = 0;
};

// How it looks, by the table of cloaks: see model_format.md. Null when it is not there.
const Value& cloak_visual(const Value& table, const EnchantedCloak& cloak);

// Gives every player below the node that look, and a cloak to those who wear none. Answers
// what was added.
std::vector<Node3D*> put_on_cloak(Appearance& look, const Value& table, const Value& visual,
                                  Node3D& node);

}  // namespace kv
