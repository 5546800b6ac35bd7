#include "realm/walls.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <map>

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

std::map<std::string, TrianglesPtr> shapes() {
    std::map<std::string, TrianglesPtr> all;
    for (const auto make : {sample::houses, sample::plants, sample::things})
        for (const auto& [name, model] : make()) {
            const MeshData& mesh = model.parts.front().mesh;
            std::vector<std::uint32_t> faces;
            for (const auto& surface : mesh.surfaces)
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
        (opens ? *gate_ : walls).add(known.at(mesh), mesh, {turned(yaw) * scale, at});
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

// For a body that stands at the one place and wants to the other. It doesn't fall off a quay, which
// nobody could climb again.
bool Walls::is_free(Vec3 from, Vec3 to) const {
    constexpr float CHEST = 0.3f, SIDE = 0.08f, CLEARANCE = 0.12f;
    const Vec3 way = glm::normalize(level(to - from)), aside = Vec3(-way.z, 0, way.x) * SIDE;
    for (const float side : {0.0f, 1.0f, -1.0f}) {
        const Vec3 off = aside * side + Vec3(0, CHEST, 0);
        if (world_->rays().nearest(from + off, to + off + way * CLEARANCE)) return false;
    }
    return true;
}

Vec3i Walls::floor(Vec3i near) const { return to_server(footing(to_scene(near))); }

Vec3i Walls::way_end(Vec3i from, Vec3i to, bool gate_open) const {
    gate_->set_solid(!gate_open);
    Vec3 at = to_scene(from);
    const Vec3 way = level(to_scene(to) - at);
    if (way == Vec3(0)) return from;
    const int steps = static_cast<int>(glm::length(way) / STEP) + 1;
    for (int i = 0; i < steps; ++i) {
        const Vec3 next = footing(at + way / static_cast<float>(steps), to_scene(to).y);
        if (!is_free(at, next)) break;
        at = next;
    }
    return to_server(at);
}

}  // namespace kv::realm
