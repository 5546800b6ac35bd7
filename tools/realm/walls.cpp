#include "realm/walls.h"

#include <algorithm>
#include <array>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <map>
#include <queue>
#include <set>
#include <span>

#include "engine/scene/rays.h"
#include "engine/scene/turns.h"
#include "faces/coordinates.h"
#include "sampleworld/land.h"
#include "sampleworld/scenery.h"
#include "sampleworld/village.h"

namespace kv::realm {
namespace {

// The ways of players, cut into so long steps.
constexpr float STEP = 0.4f;

Vec3 to_scene(Vec3i at) { return server_to_scene(Vec3(at)) - sample::START; }
Vec3i to_server(Vec3 at) { return scene_to_server(at + sample::START); }

// Nobody looks farther ahead, or the realm would do nothing else meanwhile.
Vec3 within_reach(Vec3 from, Vec3 to) {
    constexpr float FARTHEST = 1000;
    const float way = glm::distance(from, to);
    return way > FARTHEST ? from + (to - from) * (FARTHEST / way) : to;
}

bool is_in_water(Vec3 at) {
    const sample::Water* water = sample::water_at({at.x, at.z});
    return water && at.y < water->top;
}

// Low enough to climb, but nobody does.
bool is_furniture(std::string_view mesh) {
    constexpr std::string_view THINGS[]{"memorial", "well",  "stall_", "bench",
                                        "barrel",   "crate", "cart",   "woodpile"};
    return std::ranges::any_of(THINGS, [&](auto thing) { return mesh.starts_with(thing); });
}

std::map<std::string, TrianglesPtr> shapes() {
    std::map<std::string, TrianglesPtr> all;
    for (const auto& [name, model] : sample::scenery()) {
        const MeshData& mesh = model.parts.front().mesh;
        std::vector<std::uint32_t> faces;
        for (const auto& surface : mesh.surfaces)
            if (surface.name != sample::SOFT)
                faces.insert(faces.end(), surface.indices.begin(), surface.indices.end());
        all[name] = Triangles::make(mesh.positions, std::move(faces));
    }
    return all;
}

}  // namespace

Walls::Walls() {
    tree_.provide(worlds_);
    world_ = &tree_.root().make<World3D>(view_);
    auto& walls = world_->make<Solid>();
    gate_ = &world_->make<Solid>();
    const auto known = shapes();
    for (const auto& [mesh, at, yaw, scale, opens] : sample::buildings())
        if (const TrianglesPtr& shape = known.at(mesh))
            (opens ? *gate_ : walls).add(shape, mesh, {turned(yaw) * scale, at});
}

Vec3 Walls::footing(Vec3 near, float depth) const {
    constexpr float UP = 0.45f;      // as high as people climb at a step
    constexpr float AFLOAT = 0.32f;  // so deep are a swimmer's feet
    const float ground = sample::height({near.x, near.z});
    near.y = std::max(near.y, ground);
    const auto hit = world_->rays().nearest(near + Vec3(0, UP, 0), {near.x, ground, near.z});
    const float floor = hit ? hit->point.y : ground;
    const sample::Water* water = sample::water_at({near.x, near.z});
    return {near.x, water ? std::max(floor, std::min(depth, water->top - AFLOAT)) : floor, near.z};
}

// For a body that stands at the one place and wants to the other. It climbs over what is low, and
// jumps off a quay only for a swim. What stops it on the way back stops it here, too: so nobody
// gets where he can't leave again.
bool Walls::is_free(Vec3 from, Vec3 to, bool swims) const {
    constexpr float OVER = 0.46f, KNEE = 0.15f, FALL = 0.6f, SIDE = 0.08f, CLEARANCE = 0.12f;
    if (to.y < from.y - FALL && !swims) return false;
    const Vec3 way = level(to - from), ahead = glm::normalize(way),
               aside = Vec3(-ahead.z, 0, ahead.x) * SIDE;
    return std::ranges::none_of(std::array{0.0f, 1.0f, -1.0f}, [&](float side) {
        std::array<RayHit, 4> things;
        const auto hits = [&](float height) {
            const Vec3 at = Vec3(from.x, height, from.z) + aside * side;
            const int count = world_->rays().all(at, at + way + ahead * CLEARANCE, things);
            return std::span(things).first(static_cast<std::size_t>(count));
        };
        const auto blocks = [&](float feet) {
            return !hits(feet + OVER).empty() ||
                   std::ranges::any_of(hits(feet + KNEE), is_furniture, &RayHit::source);
        };
        return blocks(from.y) || (!swims && to.y != from.y && blocks(to.y));
    });
}

Vec3i Walls::floor(Vec3i near) const { return to_server(footing(to_scene(near))); }

// In the same steps, whatever part of it: who finds a way can also go it.
Vec3 Walls::go(Vec3 at, Vec3 to, float part) const {
    const Vec3 way = level(to - at);
    const float steps = std::floor(glm::length(way) / STEP) + 1;
    for (float left = steps * part; left > 0 && way != Vec3(0); --left) {
        const Vec3 next = footing(at + way / steps * std::min(left, 1.0f), to.y);
        if (!is_free(at, next, is_in_water(to))) break;
        at = next;
    }
    return at;
}

// Not below a pier instead of on it.
bool Walls::arrives(Vec3 from, Vec3 to) const {
    const Vec3 end = go(from, to);
    return level_distance(end, to) < 0.01f && std::abs(end.y - to.y) < 1;
}

Vec3i Walls::way_end(Vec3i from, Vec3i to, bool gate_open, float part) const {
    gate_->set_solid(!gate_open);
    return to_server(go(to_scene(from), within_reach(to_scene(from), to_scene(to)), part));
}

// The nearest places to the target come first, and among them those that are soon reached.
std::vector<Vec3> Walls::search(Vec3 from, Vec3 to) const {
    constexpr std::size_t MOST = 12'000;  // places
    struct Place {
        Vec3 at;
        float way;         // from the start
        std::size_t last;  // before it
    };
    std::vector<Place> places{{from, 0, 0}};
    std::set<std::array<int, 3>> known{{0, 0, 0}};
    using Next = std::pair<float, std::size_t>;
    std::priority_queue<Next, std::vector<Next>, std::greater<>> open;
    open.emplace(0, 0);
    std::size_t best = 0;
    while (!open.empty() && places.size() < MOST) {
        const std::size_t index = open.top().second;
        open.pop();
        const auto [at, way, last] = places[index];
        if (glm::distance(at, to) < glm::distance(places[best].at, to)) best = index;
        if (level_distance(at, to) < 2 * STEP && arrives(at, to)) break;
        for (int x = -1; x <= 1; ++x)
            for (int z = -1; z <= 1; ++z) {
                const Vec3 next = footing(at + STEP * Vec3(x, 0, z), to.y);
                const Vec3 cell = glm::round((next - from) / STEP);
                if ((x == 0 && z == 0) || known.contains({int(cell.x), int(cell.y), int(cell.z)}) ||
                    !is_free(at, next, is_in_water(to)))
                    continue;
                known.insert({int(cell.x), int(cell.y), int(cell.z)});
                // Nobody climbs over a post whom it doesn't save a long way.
                const float climb = 5 * std::max(0.0f, std::abs(next.y - at.y) - 0.2f);
                const float gone = way + level_distance(at, next) + climb;
                open.emplace(gone + 1.2f * level_distance(next, to), places.size());
                places.push_back({next, gone, index});
            }
    }
    std::vector<Vec3> steps{places[best].at};
    for (std::size_t i = best; i != 0; i = places[i].last)
        steps.push_back(places[places[i].last].at);
    std::ranges::reverse(steps);
    return steps;
}

Vec3 Walls::top_of(Vec3 wall, Vec3 from) const {
    constexpr float EDGE = 0.3f, HIGHEST = 2;
    const Vec3 way = level(wall - from);
    if (way == Vec3(0) || footing(wall).y > wall.y - 0.2f) return wall;  // it is no wall
    const Vec3 inside = wall + glm::normalize(way) * EDGE;
    const auto top = world_->rays().nearest(inside + Vec3(0, HIGHEST, 0), inside);
    return top ? top->point : wall;
}

Vec3i Walls::halt_of_horse(Vec3i from, Vec3i to) const {
    constexpr float ROOM = 0.6f, HEAD = 0.65f;  // ahead of the rider, and above the ground
    const Vec3 end = to_scene(to), way = level(end - to_scene(from));
    if (way == Vec3(0)) return to;
    const Vec3 ahead = glm::normalize(way) * ROOM, eye = end + Vec3(0, HEAD, 0);
    const auto wall = world_->rays().nearest(eye, eye + ahead);
    return wall ? to_server(go(end, end - ahead * (1 - wall->fraction))) : to;
}

std::vector<Vec3i> Walls::way_around(Vec3i from, Vec3i to, bool gate_open) const {
    gate_->set_solid(!gate_open);
    const Vec3 start = to_scene(from);
    Vec3 target = within_reach(start, to_scene(to));
    // A swimmer who taps the side of a quay or a pier wants out of the water.
    if (is_in_water(start) && !is_in_water(target)) target = top_of(target, start);
    auto steps = arrives(start, target) ? std::vector{start} : search(start, target);
    steps.push_back(go(steps.back(), target));
    for (Vec3& step : steps) step = to_scene(to_server(step));  // as it will be gone
    std::vector<Vec3i> corners;
    for (std::size_t i = 0; i + 1 < steps.size();) {
        std::size_t next = steps.size() - 1;
        while (next > i + 1 && !arrives(steps[i], steps[next])) --next;
        i = next;
        corners.push_back(to_server(steps[i]));
    }
    return corners;
}

}  // namespace kv::realm
