#pragma once

#include <array>
#include <string_view>
#include <utility>
#include <vector>

#include "sampleworld/words.h"

// What there is among the items of the sample world.
namespace kv::sample {

// Things of many names, origins and grades.
struct Kind {
    std::string_view icon, type;
    int weapon_type, etc_type, slot;
    int weight;
    std::array<Words, 8> names;
    std::array<Words, 3> stories;
    std::vector<std::pair<const char*, int>> stats;  // of the lowest grade
};
extern const std::vector<Kind> KINDS;

// What an item is, by its number.
struct Sort {
    const Kind* kind = nullptr;  // null: one of those below
    std::size_t name = 0;        // of the kind's
    int grade = 0;               // 0 to 7
};
Sort sort_of(int id);
int weight_of(int id);
int stat_of(int id, std::string_view stat);  // as its record has it; 0: it has none
int merit_of(int id);                        // what it does for who wears it: its price follows

// Things that the client knows by their numbers, alone or in a row. Their drawings are called like
// them in English, as those of all kinds are: a "Wolf Collar" is drawn by "wolf_collar".
struct NamedItem {
    int id;
    Words name, story;
};
extern const std::vector<NamedItem> NAMED;

struct Row {
    int first, last;
    const char* drawing;
    int of_a_colour;  // so many have the same
    int etc_type;
    Words name, story;
};
extern const std::vector<Row> ROWS;

}  // namespace kv::sample
