/*
 * Reads the world sheet and the zone records in `ready`, then answers from them where a position
 * lies, which picture shows it, and where the player and the party stand. Records go through
 * `read_sheet`, which turns unsound numbers into empty land, and `read_zones`, which drops such
 * records and thins out the rest. Pictures are left to `MapPictures`, so a null one may still come
 * later. Changes to the marks end in `marks_changed`, on which views redraw.
 */
#include "hud/map_model.h"

#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <set>

#include "core/assets.h"
#include "core/config.h"
#include "core/i18n.h"
#include "engine/base/numbers.h"
#include "engine/base/text.h"
#include "engine/base/tree.h"
#include "faces/coordinates.h"
#include "faces/party.h"
#include "hud/map_pictures.h"
#include "kit/module.h"
#include "net/net.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

// Without land or image where the record has no sound numbers for them.
MapSheet read_sheet(const Value& record, std::string_view usual_image = {}) {
    // A missing number becomes NaN, which fails each comparison in `is_size`, so one test refuses
    // absent, negative and endless sizes.
    const auto pair = [&record](const char* x, const char* y) {
        return Vec2(record[x].as_real(NAN), record[y].as_real(NAN));
    };
    const auto is_size = [](Vec2 size) {
        constexpr float LARGEST = 1e8f;
        return size.x > 0 && size.y > 0 && size.x < LARGEST && size.y < LARGEST;
    };
    const Vec2 start = pair("x0", "y0"), size = pair("x1", "y1") - start;
    if (!is_size(size)) return {};
    if (!is_size(pair("w", "h"))) return {.land = {start, size}};
    return {record["image"].as_text(usual_image), pair("w", "h"), {start, size}};
}

// One narrowed end is enough: -30000 to -2000 is bounded by its top alone, while a record without
// heights keeps the defaults and is not.
bool is_bounded(const MapZone& zone) {
    const MapZone endless;
    return zone.bottom > endless.bottom || zone.top < endless.top;
}

}  // namespace

const std::string& MapZone::name_in(const I18n& i18n) const {
    return i18n.lang() == "en" && !name_en.empty() ? name_en : name;
}

// --- zones ---

std::vector<MapZone> read_zones(const Value::List& records) {
    std::vector<MapZone> zones;
    std::set<std::string> bounded;
    for (const Value& record : records) {
        MapZone zone{read_sheet(record)};
        if (zone.land.empty()) continue;
        zone.id = saturated<std::int32_t>(record["id"].as_int(zone.id));
        zone.name = record["name"].as_text();
        zone.name_en = record["name_en"].as_text();
        zone.bottom = static_cast<float>(record["bottom"].as_real(zone.bottom));
        zone.top = static_cast<float>(record["top"].as_real(zone.top));
        if (const auto& square = record["sq"].list(); square.size() == 2)
            zone.square =
                Square{saturated<int>(square[0].as_int()), saturated<int>(square[1].as_int())};
        // Zones without an image stay out of the set, or one bounded zone among them would throw
        // out the unbounded ones.
        if (is_bounded(zone) && !zone.image.empty()) bounded.insert(zone.image);
        zones.push_back(std::move(zone));
    }
    // Needs a pass of its own, since a bounded zone may come after the unbounded one that shares
    // its picture.
    std::erase_if(zones, [&bounded](const MapZone& zone) {
        return !is_bounded(zone) && bounded.contains(zone.image);
    });
    return zones;
}

const MapZone* find_zone(const std::vector<MapZone>& zones, Vec3 pos) {
    const MapZone* found = nullptr;
    for (const MapZone& zone : zones) {
        const bool inside = (!zone.square || zone.square == Square::at(pos)) &&
                            pos.z >= zone.bottom && pos.z <= zone.top && zone.land.contains(pos);
        // Where zones overlap, the smallest span of height wins: -5000 to -3000 spans 2000 and
        // beats the default 60000. On a tie the earlier record stays.
        if (inside && (!found || zone.top - zone.bottom < found->top - found->bottom))
            found = &zone;
    }
    return found;
}

const MapZone* MapModel::find_zone(std::optional<Vec3> pos) const {
    return pos ? kv::find_zone(zones_, *pos) : nullptr;
}

// --- pictures ---

MapModel::MapModel() : pictures_(make<MapPictures>()) {}

TexturePtr MapModel::picture(const MapSheet& sheet) {
    using Keep = MapPictures::Keep;
    if (sheet.image.empty()) return nullptr;
    return pictures_.find(sheet.image, sheet.image == world_.image ? Keep::always : Keep::lately);
}

bool MapModel::is_loading(const MapSheet& sheet) const { return pictures_.is_loading(sheet.image); }

// --- people ---

std::optional<Vec3> MapModel::own_position() const {
    // The order matters: the test position overrides all, then comes the avatar as the scene has
    // it, and the position in `Net` serves while there is no avatar.
    if (test_position_) return test_position_;
    const auto& world = service<World>();
    if (const Node3D* me = world.avatar()) return Vec3(scene_to_server(me->position()));
    if (world.is_online()) return Vec3(service<Net>().me.pos);
    return {};
}

std::vector<MapMark> MapModel::party_points() const {
    std::vector<MapMark> points;
    const auto* party = module<PartyFace>(*this);
    if (!party) return points;
    for (const PartyMember& member : party->members()) {
        const Actor* actor = service<World>().entities.actor(member.obj);
        // An actor with a body gives its present place, otherwise the position kept with the
        // member serves. A member with neither gets no point.
        if (actor && actor->body)
            points.push_back({Vec2(Vec3(scene_to_server(actor->at()))), member.name});
        else if (member.pos)
            points.push_back({Vec2(Vec3(*member.pos)), member.name});
    }
    return points;
}

// --- marks ---

void MapModel::add_mark(MapMark mark) {
    marks_.push_back(std::move(mark));
    marks_changed.emit();
}

void MapModel::remove_marks(Vec2 near) {
    constexpr float REACH = 50;
    // Strictly nearer: seen from (100, 100), a mark at (130, 140) is exactly 50 away and stays.
    std::erase_if(marks_,
                  [near](const MapMark& mark) { return glm::distance(mark.pos, near) < REACH; });
    marks_changed.emit();
}

void MapModel::clear_marks() {
    marks_.clear();
    marks_changed.emit();
}

// --- life ---

void MapModel::enter() { tree().provide(*this); }

void MapModel::ready() {
    const auto& assets = service<Assets>();
    world_ = read_sheet(assets.json("world:/ui/map/worldmap.json"), "ui/map/worldmap.png");
    Value::List records;
    for (const char* part : {"loc", "town"}) {
        const Value index = assets.json(fmt::format("world:/ui/map/{}/index.json", part));
        const auto& zones = index["zones"].list();
        // Copied, because `index` ends with each turn. Locations come before towns, which settles
        // ties in `find_zone`.
        records.insert(records.end(), zones.begin(), zones.end());
    }
    zones_ = read_zones(records);

    const auto there = leading_reals(service<Config>().hook("TYV_TEST_MAP_POS"));
    if (there.size() == 3) test_position_ = Vec3(there[0], there[1], there[2]);
}

void MapModel::exit() { tree().withdraw<MapModel>(); }

}  // namespace kv
