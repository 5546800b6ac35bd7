/*
 * Finds out what lies under a pair of feet and plays a footstep to match. A step goes from step()
 * to surface_of(), which reuses a recent answer kept with the actor or asks surface_under(); that
 * one checks for water, casts a ray down and lets surface_at() name what was hit. Ground and
 * floors are looked up in the record of the map square, which update() requests around the avatar.
 * While a square has no record, fallback surfaces are used.
 */
#include "sound/footing.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "core/assets.h"
#include "core/device.h"
#include "engine/base/compress.h"
#include "engine/base/crypto.h"
#include "engine/base/json.h"
#include "engine/base/log.h"
#include "faces/coordinates.h"
#include "scenery/gfx.h"
#include "sound/audio.h"
#include "sound/hearable.h"
#include "sound/json_cache.h"
#include "world/entities.h"
#include "world/world.h"

namespace kv {
namespace {

// Also a key of "steps" in the index: step() turns to that entry when a surface has none of its
// own.
constexpr auto UNKNOWN = "default";

}  // namespace

// --- one square ---

SquareFooting::SquareFooting(const Value& file)
    : ground_(read_grid(file["terrain"])), floors_(file["bsp"]["cells"]) {
    constexpr float SMALLEST = 0.1f;
    cell_ = static_cast<float>(file["bsp"]["cell"].as_real(cell_));
    // floor_at() divides by the cell, so with a zero, negative or tiny one the floors are dropped
    // and nothing is looked up.
    if (cell_ < SMALLEST) floors_ = {};
}

// Gives a grid only if it has cells of positive size and the unpacked bytes number exactly width
// times height. ground_at() relies on that, as it indexes without a check of its own.
std::optional<SquareFooting::Grid> SquareFooting::read_grid(const Value& file) {
    constexpr int MOST = 4096;
    const auto number = [&](const char* key) {
        // Clamped while still a double, because converting one beyond the range of float is
        // undefined.
        return static_cast<float>(std::clamp(file[key].as_real(), -1e9, 1e9));
    };
    const auto count = [&](const char* key) {
        // A negative count becomes 0, which makes the size 0 and the grid unusable; the upper
        // bound keeps the size within 4096 * 4096 bytes.
        return static_cast<int>(std::clamp<std::int64_t>(file[key].as_int(), 0, MOST));
    };
    Grid grid{.width = count("w"),
              .height = count("h"),
              .corner = {number("x0"), number("y0")},
              .cell = {number("sx"), number("sy")}};
    const auto size = static_cast<std::size_t>(grid.width) * grid.height;
    const auto packed = crypto::from_base64(file["grid"].text());
    auto kinds = packed ? decompress(*packed, size) : std::nullopt;
    const bool usable = size > 0 && grid.cell.x > 0 && grid.cell.y > 0;
    if (!usable || !kinds || kinds->size() != size) return {};
    grid.kinds = std::move(*kinds);
    return grid;
}

// A point outside the grid takes the nearest edge cell. With corner (0, 0), cells of 128 and a
// width of 256, the point (300, 130) falls into cell (2, 1), which is byte 1 * 256 + 2 = 258.
std::optional<int> SquareFooting::ground_at(Vec2 server) const {
    if (!ground_) return {};
    const Vec2 last(ground_->width - 1, ground_->height - 1);
    const Vec2 cell =
        glm::clamp(glm::floor((server - ground_->corner) / ground_->cell), Vec2(0), last);
    return ground_->kinds[static_cast<std::size_t>(cell.y) * ground_->width +
                          static_cast<std::size_t>(cell.x)];
}

std::optional<int> SquareFooting::floor_at(Vec3 scene) const {
    constexpr double SAME_FLOOR = 0.6;
    if (floors_.is_null()) return {};
    // Rounds down, not towards zero, so cells keep their size across the origin: with cells of 2,
    // x = 5 and z = -3 give the key "2_-2".
    const Vec3i cell = glm::floor(scene / cell_);
    const Value& floors = floors_[fmt::format("{}_{}", cell.x, cell.z)];
    // Entries are pairs of height and kind. The first one less than 0.6 from the point wins, even
    // if a later one is nearer.
    for (const Value& floor : floors.list())
        if (std::abs(floor[std::size_t{0}].as_real() - scene.y) < SAME_FLOOR)
            return static_cast<int>(floor[std::size_t{1}].as_int());
    return {};
}

// --- all of them ---

Footing::Footing(Audio& audio, World& world)
    : audio_(audio),
      world_(world),
      surfaces_(JsonCache::of(world.tree()).load(std::string(Audio::FOLDER) + "surfaces.json")),
      squares_(world.service<Workers>(), world.service<Assets>(), "surface",
               [](const Value& file, Square) { return SquareFooting(file); }) {}

void Footing::update(double) {
    // Low memory shrinks the reach to 0. Without an avatar the squares stay as they were.
    const int reach = service<Device>().is_memory_low() ? 0 : 1;
    if (const Node3D* avatar = world_.avatar())
        squares_.follow(square_under(avatar->position()), reach);
}

std::string Footing::surface_at(std::string_view source, Vec3 point) const {
    if (!surfaces_ || source.empty()) return UNKNOWN;
    const Value& surfaces = *surfaces_;
    const auto name = [&](std::int64_t kind) {
        return surfaces["types"][static_cast<std::size_t>(kind)].text();
    };
    constexpr int STONE = 3, WOOD = 4;  // where the file has no default
    const auto known = squares_.records().find(square_under(point));
    const auto* square = known == squares_.records().end() ? nullptr : &known->second;
    if (source == "terrain") {
        // Scene units become server units here, the ones the grid is in: (3, 1.3) turns into (300,
        // 130).
        const auto kind =
            square ? square->ground_at(Vec2(point.x, point.z) * 100.0f) : std::nullopt;
        const std::string found = kind ? name(*kind) : "";
        return found.empty() ? "dirt" : found;
    }
    if (source == "bsp") {
        const auto kind = square ? square->floor_at(point) : std::nullopt;
        return name(kind ? *kind : surfaces["bsp_default"].as_int(STONE));
    }
    // The mesh's own kind comes first, then the file's default for meshes, then WOOD.
    return name(surfaces["meshes"][source].as_int(surfaces["mesh_default"].as_int(WOOD)));
}

std::string Footing::surface_under(Vec3 feet) const {
    // The ray starts above the feet, so feet sunk slightly into the ground still find it: at a
    // height of 10 it runs from 10.4 down to 8.8. Water is asked first and hides whatever lies
    // beneath it.
    constexpr float ABOVE = 0.4f, BELOW = 1.2f, WET = 0.05f;
    if (world_.gfx.water_top(feet + Vec3(0, WET, 0))) return "water";
    const auto hit = world_.terrain.cast(feet + Vec3(0, ABOVE, 0), {0, -(ABOVE + BELOW), 0});
    return hit ? surface_at(hit->source, hit->point) : UNKNOWN;
}

// Saves a ray per step: the last answer holds for 250 ms while the actor stays within 0.5 of where
// it was taken. The reference points into the actor's Hearable and changes with the next lookup.
const std::string& Footing::surface_of(Actor& actor) {
    constexpr int GOOD_FOR_MS = 250;
    constexpr float GOOD_WITHIN = 0.5f;
    Hearable::Footing& known = hearable(actor).footing;
    const std::int64_t now = tree().clock().ms();
    const bool good = known.ms > 0 && now - known.ms < GOOD_FOR_MS &&
                      glm::distance(known.feet, actor.at()) < GOOD_WITHIN;
    if (good) return known.surface;
    std::string surface = surface_under(actor.at());
    // Must come before known is overwritten, since it compares with the previous surface.
    if (audio_.debug && actor.self && surface != known.surface) {
        const Vec3i at = scene_to_server(actor.at());
        log::print("audio: поверхность под собой - {} ({}, {}, {})", surface, at.x, at.y, at.z);
    }
    known = {std::move(surface), actor.at(), now};
    return known.surface;
}

void Footing::step(Actor& actor, bool runs, double volume) {
    const Value& steps = audio_.index["steps"];
    const Value& own = steps[surface_of(actor)];
    const Value& sounds = (own.is_null() ? steps[UNKNOWN] : own)[runs ? "run" : "walk"];
    constexpr double VOLUME = 0.45, JITTER = 0.08;
    audio_.effects.play_at(pick(sounds, service<Chance>()), actor.at(),
                           {.volume = VOLUME * volume, .jitter = JITTER});
}

}  // namespace kv
