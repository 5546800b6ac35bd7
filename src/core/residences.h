#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "engine/base/geometry.h"

// What clans can hold. Names are Russian and are shown translated.
namespace kv {

class Node;

struct Castle {
    std::int32_t id;
    const char* name;
    Vec2 at;  // server coordinates
};
extern const std::array<Castle, 9> CASTLES;  // by `id`, from 1

// --- null when there is none with this number ---

const Castle* find_castle(std::int32_t id);
const char* clan_hall_name(std::int32_t id);

// Of any of them, in the player's language: "Замок Пустой Трон".
std::string residence_name(const Node& from, std::int32_t id);

}  // namespace kv
