#pragma once

#include <string>
#include <vector>

#include "engine/base/geometry.h"

namespace kv {

class Assets;

// What the game's content tells of places on the map.
struct MapPoints {
    enum class Calling : std::uint8_t { shop, teleport, warehouse, smith, master, services };
    struct Npc {
        Vec2 pos;
        int id;
        Calling calling;
    };
    struct Raid {
        Vec2 pos;
        int id;  // of an NPC
        int level;
    };
    // Monsters of these levels live in a square, which is counted from a corner of the land.
    struct Levels {
        int column, row;
        int lowest, highest;
    };

    std::vector<Npc> npcs;
    std::vector<Raid> raids;
    std::vector<Levels> levels;
    Vec2 corner{0, 0};
    float cell = 0;  // edge of a square

    // Squares so many times as large, with all levels in them.
    std::vector<Levels> merged_levels(int times) const;
};

MapPoints read_map_points(const Assets& assets);  // map_format.md tells of the file

}  // namespace kv
