#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/square.h"
#include "engine/base/node.h"
#include "engine/base/signal.h"
#include "engine/base/value.h"
#include "engine/render/texture.h"

namespace kv {

class I18n;
class MapPictures;

// A piece of land as a picture shows it. Points of maps are server coordinates: y grows to the
// south, downwards in the picture.
struct MapSheet {
    std::string image;  // of `world:/`; "" without one
    Vec2 pixels{0, 0};
    Rect land;

    Vec2 to_pixel(Vec2 point) const {
        return land.empty() ? Vec2(0) : (point - land.at) / land.size * pixels;
    }
    float scale() const { return land.empty() ? 0 : pixels.x / land.size.x; }  // pixels a unit
};

struct MapZone : MapSheet {
    std::int32_t id = -1;
    std::string name, name_en;
    float bottom = -30'000, top = 30'000;
    std::optional<Square> square;  // that it lies in

    const std::string& name_in(const I18n& i18n) const;
};

struct MapMark {
    Vec2 pos;
    std::string text;
};

// Where a quest goes on, and whom or what to find there.
struct QuestMark {
    Vec2 pos;
    std::string text, target;
};

// What all maps of the world know: the land and its zones, where the player and his party are, and
// what has been marked. A service while the world stands.
class MapModel : public Node {
public:
    MapModel();

    const MapSheet& world() const { return world_; }          // without an image when there is none
    const MapZone* find_zone(std::optional<Vec3> pos) const;  // the lowest there; null: none
    TexturePtr picture(const MapSheet& sheet);                // null while it is on its way, too
    bool is_loading(const MapSheet& sheet) const;

    std::optional<Vec3> own_position() const;
    std::vector<MapMark> party_points() const;

    const std::vector<MapMark>& marks() const { return marks_; }
    void add_mark(MapMark mark);
    void remove_marks(Vec2 near);
    void clear_marks();
    Signal<> marks_changed;

    void enter() override;
    void ready() override;
    void exit() override;

private:
    MapPictures& pictures_;
    MapSheet world_;
    std::vector<MapZone> zones_;
    std::vector<MapMark> marks_;
    std::optional<Vec3> test_position_;
};

// The zones of an index, see map_format.md. Of a picture that has some with a height, only those
// count.
std::vector<MapZone> read_zones(const Value::List& records);
const MapZone* find_zone(const std::vector<MapZone>& zones, Vec3 pos);

}  // namespace kv
