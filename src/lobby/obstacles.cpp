/*
 * Moves map instances out of the line between camera and figure, and puts them back for the next
 * view. Known spots decide which instances collect() keeps with their boxes; clear_view() then
 * tests only those. The list is rebuilt on the next clear_view() after a new spot or a change of
 * the map.
 */
#include "lobby/obstacles.h"

#include <algorithm>
#include <glm/geometric.hpp>
#include <utility>

#include "engine/base/tree.h"

namespace kv {
namespace {

Vec2 flat(Vec3 point) { return {point.x, point.z}; }

// To the segment, not the endless line: the share is held between its ends. From {0, 0} to {4, 0},
// the point {1, 2} has the share 4/16 and the distance 2. A segment without length counts as a
// point.
float distance_to_line(Vec2 point, Vec2 from, Vec2 to) {
    const Vec2 way = to - from;
    const float length = glm::dot(way, way);
    const float share =
        length > 0 ? glm::clamp(glm::dot(point - from, way) / length, 0.0f, 1.0f) : 0;
    return glm::distance(point, from + way * share);
}

// Between an eye and a spot that it looks at.
struct Gaze {
    Vec3 eye, spot;

    // Seen from above, the box is a circle around its centre. Floors that end below the figure's
    // feet and things high over the eye are let through first. The line runs 0.35 past the spot,
    // to catch what stands close behind the figure. A half width of 0.5 is met nearer than 0.75; a
    // long wall counts as 3 at most, so it isn't hidden for a distant centre.
    bool meets(const Box3& box) const {
        constexpr float BEHIND = 0.35f, ASIDE = 0.25f, WIDEST = 3;
        if (box.most.y < spot.y + 0.03f || box.least.y > eye.y + 1.5f) return false;
        const Vec2 from = flat(eye), way = flat(spot) - from;
        // Normalizing a zero vector would give no usable numbers, so an eye straight above the
        // spot keeps it as the end.
        const Vec2 end = flat(spot) + (way == Vec2(0) ? way : glm::normalize(way) * BEHIND);
        const float radius = std::min(std::max(box.half().x, box.half().z), WIDEST);
        return distance_to_line(flat(box.centre()), from, end) < ASIDE + radius;
    }
};

}  // namespace

void Obstacles::add_spot(Vec3 spot) {
    constexpr float SAME = 0.5f;
    const auto near = [spot](Vec3 known) { return glm::distance(flat(known), flat(spot)) < SAME; };
    if (std::ranges::any_of(spots_, near)) return;
    spots_.push_back(spot);
    // The list was gathered around the earlier spots only.
    fresh_ = false;
}

void Obstacles::collect() {
    constexpr float REACH = 6;
    things_.clear();
    for (Node* node : map_.tree().group("tyv_vis")) {
        if (!node->is_below(map_)) continue;
        // Relies on this group holding nothing but MapMeshes.
        auto& meshes = static_cast<MapMeshes&>(*node);
        for (auto& batch : meshes.batches)
            for (Instance& instance : batch.instances) {
                const Transform3 place = meshes.world_place() * instance.place();
                // The first form's mesh gives the box for the whole batch.
                const Box3 box = batch.forms.front().mesh->bounds().transformed(place);
                const auto near = [&box](Vec3 spot) {
                    return glm::distance(flat(spot), flat(box.centre())) < REACH;
                };
                if (std::ranges::any_of(spots_, near)) things_.push_back({meshes, &instance, box});
            }
    }
    fresh_ = true;
}

void Obstacles::clear_view(Vec3 eye, Vec3 spot) {
    const Instance nowhere = Instance::at({Mat3(1e-4f), Vec3(0, -1000, 0)});
    // Put back before collect() runs, or hidden instances would be measured at their place far
    // below. Where the owner is gone, the pointer leads nowhere and is left alone.
    for (const auto& [owner, place, before] : std::exchange(hidden_, {}))
        if (owner) *place = before;
    add_spot(spot);
    if (!fresh_) collect();
    for (const auto& [owner, place, box] : things_)
        if (owner && Gaze{eye, spot}.meets(box))
            hidden_.push_back({owner, place, std::exchange(*place, nowhere)});
}

}  // namespace kv
