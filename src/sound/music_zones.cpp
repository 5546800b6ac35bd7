/*
 * Turns the sound index's records for a map square into music zones and picks the one to play at a
 * point. A lookup walks the point's own square and the eight around it. Each square is parsed at
 * its first lookup and then kept in read_, so later lookups only test zones. The pointer handed
 * out leads into that map and lives as long as it does.
 */
#include "sound/music_zones.h"

#include <algorithm>
#include <optional>

namespace kv {
namespace {

std::optional<std::vector<double>> numbers(const Value& list, std::size_t count) {
    std::vector<double> read;
    for (const Value& item : list.list())
        if (item.is_int() || item.is_real()) read.push_back(item.as_real());
    // Both sizes matter: a list of four items with one text among them yields three numbers and
    // would otherwise pass for a point.
    if (read.size() != count || list.list().size() != count) return std::nullopt;
    return read;
}

std::optional<MusicZone> read_zone(const Value& record) {
    const auto low = numbers(record["aabb"][0], 3), high = numbers(record["aabb"][1], 3);
    if (!low || !high) return std::nullopt;
    MusicZone zone;
    zone.name = record["name"].as_text();
    zone.size = record["vol"].as_real();
    zone.low = {(*low)[0], (*low)[1], (*low)[2]};
    zone.high = {(*high)[0], (*high)[1], (*high)[2]};
    for (const Value& plane : record["planes"].list()) {
        const auto read = numbers(plane, 4);
        if (!read) return std::nullopt;
        zone.planes.push_back({(*read)[0], (*read)[1], (*read)[2], (*read)[3]});
    }
    const Value& tracks = record["tracks"];
    // A single track may stand as plain text; it becomes a list of one.
    zone.tracks = tracks.is_text() ? Value::List{tracks} : tracks.list();
    zone.loop = record["loop"].as_bool();
    return zone;
}

}  // namespace

bool MusicZone::contains(Vec3 p) const {
    constexpr double MARGIN = 1;
    // Clamping leaves p unchanged only inside the box, borders included. The planes are looser by
    // MARGIN: with d = 10 a sum of 11 is still inside.
    return glm::clamp(p, low, high) == p && std::ranges::all_of(planes, [p](const Plane& plane) {
               return plane.a * p.x + plane.b * p.y + plane.c * p.z <= plane.d + MARGIN;
           });
}

bool MusicZone::has(std::string_view track) const {
    return std::ranges::any_of(tracks, [&](const Value& t) { return t.text() == track; });
}

const MusicZone* MusicZones::at(Vec3 point) {
    const Square own = Square::at(point);
    const MusicZone* best = nullptr;
    // Adding squares to a std::map moves no others, so best stays valid while of() reads further
    // ones.
    for (int y = own.y - 1; y <= own.y + 1; ++y)
        for (int x = own.x - 1; x <= own.x + 1; ++x)
            for (const MusicZone& zone : of({x, y}))
                if ((!best || zone.size < best->size) && zone.contains(point)) best = &zone;
    return best;
}

const std::vector<MusicZone>& MusicZones::of(Square square) {
    // The entry is made even when no record can be read, so an empty square is not parsed again.
    const auto [entry, added] = read_.try_emplace(square);
    if (added)
        for (const Value& record : data_[square.name()].list())
            if (auto zone = read_zone(record)) entry->second.push_back(std::move(*zone));
    return entry->second;
}

}  // namespace kv
