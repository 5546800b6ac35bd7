#pragma once

#include <array>
#include <string>
#include <string_view>

#include "engine/render/texture.h"

namespace kv {

class Node;

// The peoples that players belong to, the classes that they begin with, and what the server says
// about new characters. Texts are Russian and are shown translated, unless a function gives them.
namespace peoples {

inline constexpr int NO_CLASS = -1;

struct Race {
    const char* key;  // of its music
    const char* name;
    int fighter, mystic;  // the classes that one begins with
    const char* description;
};
extern const std::array<Race, 5> RACES;  // by the number that the server has for them

inline constexpr std::array STAT_NAMES{"INT", "STR", "CON", "MEN", "DEX", "WIT"};
using Stats = std::array<int, STAT_NAMES.size()>;

struct StartClass {
    int id;
    Stats stats;
    const char* description;
};
extern const std::array<StartClass, 9> START_CLASSES;
const StartClass& start_class(int id);  // the first one for any other id

// In the player's language, but for the titles: they are English everywhere.
std::string class_title(const Node& from, int class_id);
std::string_view class_tag(int class_id);               // "WAY"; "" for one that is not known
TexturePtr class_icon(const Node& from, int class_id);  // null when there is none
std::string race_name(const Node& from, int race);      // "?" for none
// What the world's data calls it, else the translated text.
std::string sysstring_or(const Node& from, int id, std::string_view otherwise);

// --- by the codes of the server; null for others ---

const char* create_failure(int code);
const char* delete_failure(int code);

inline constexpr int BAD_NAME = 3;  // a code of the first kind
inline constexpr std::size_t LONGEST_NAME = 16;
bool is_character_name(std::string_view name);

}  // namespace peoples
}  // namespace kv
