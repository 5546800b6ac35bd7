#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "engine/render/canvas.h"
#include "hud/map_model.h"
#include "hud/map_points.h"

namespace kv {

// Where the land lies on the screen.
struct MapPlace {
    const MapSheet& sheet;
    Vec2 offset;  // of the picture's corner
    float zoom;   // interface units for a pixel of the picture

    Vec2 at(Vec2 point) const { return offset + sheet.to_pixel(point) * zoom; }
    float scale() const { return sheet.scale() * zoom; }  // interface units for one of the server
};

enum class MapLayer : std::uint8_t { npcs, quests, raids, monsters };
// Which the player wants to see. Kept for the whole run.
struct MapLayersShown {
    std::array<bool, 4> on{true, true, false, false};
    bool& operator[](MapLayer layer) { return on[static_cast<std::size_t>(layer)]; }
    bool operator[](MapLayer layer) const { return on[static_cast<std::size_t>(layer)]; }
};
MapLayersShown& map_layers_shown(const Node& from);

// Draws what a map tells besides the land.
class MapLayers {
public:
    explicit MapLayers(const Node& from);

    const MapPoints points;

    struct What {
        MapLayersShown shown;
        bool whole_world;  // not a single zone
        int player_level;  // 0: not known
        std::vector<QuestMark> quests;
        const std::vector<MapMark>& marks;  // of the player and the server
    };
    void draw(Canvas& canvas, Vec2 size, const MapPlace& place, const What& what);

private:
    const std::vector<MapPoints::Levels>& levels(int times);

    const Node& from_;
    std::map<int, std::vector<MapPoints::Levels>> levels_;  // by how much larger the squares are
};

}  // namespace kv
