#pragma once

#include <cstdint>
#include <string>

namespace kv {

class Node;

std::string player_name(const Node& from, std::int32_t obj);  // of one out of sight: "player"

}  // namespace kv
