/*
 * Answers questions about ground, water and walls with rays against the world and with the heights
 * that Gfx gives. No answer is kept, so each is worked out anew. wall_free() builds on
 * wall_probe(), which like is_clear() and swim_top() goes through cast(); water_bottom() sends its
 * own rays, as it must skip back faces.
 */
#include "world/terrain.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "faces/coordinates.h"
#include "scenery/gfx.h"

namespace kv {
namespace {

// Low things and slopes are no walls.
bool is_wall(const RayHit& hit, Vec3 way) {
    // The normal may lean at most 0.55 up or down, which means a face steeper than about 57
    // degrees, and must point against the way. The test of length also guards the division.
    const Vec3 side = level(hit.normal);
    const float length = glm::length(side);
    return std::abs(hit.normal.y) <= 0.55f && length > 0 && glm::dot(side / length, way) < -0.05f;
}

}  // namespace

std::optional<RayHit> Terrain::cast(Vec3 from, Vec3 way) const {
    return rays_.nearest(from, from + way);
}

bool Terrain::is_clear(Vec3 from, Vec3 to, float near_end) const {
    const auto hit = cast(from, to - from);
    // With the target 10 away and near_end 0.3, a hit at 9.8 still counts as clear, one at 9.5
    // does not.
    return !hit || glm::distance(from, hit->point) >= glm::distance(from, to) - near_end;
}

float Terrain::floor_at(Vec3 point, By by, float reach) const {
    return gfx_.floor_y(point, by == By::server ? 2.0f : 0.0f, reach);
}

std::optional<float> Terrain::swim_top(Vec3 point, float height, float fall) const {
    constexpr float ABOVE = 0.3f, FLOOR_ABOVE = 2;
    const float deep = 0.6f * height;
    const auto is_open = [&](float from, float to) {
        return !cast({point.x, from, point.z}, {0, to - from, 0});
    };
    if (const auto top = gfx_.water_top(point)) {
        // For a height of 2 and a surface at 10, feet below 8.65 swim at once; others need a free
        // column from 10.3 down to 8.8.
        const bool swims = point.y < *top - deep - 0.15f || is_open(*top + ABOVE, *top - deep);
        return swims ? top : std::nullopt;
    }
    // The straight way from a shore leads through the air, where nobody can stand.
    const auto top = gfx_.water_top_at(point.x, point.z);
    const bool falls = top && point.y > *top && point.y < *top + fall &&
                       is_open(point.y + FLOOR_ABOVE, *top - deep);
    return falls ? top : std::nullopt;
}

Vec3 Terrain::on_water(Vec3 point) const {
    constexpr float ABOVE = 0.3f, REACH = 1;
    const auto top = gfx_.water_top(point + Vec3(0, ABOVE, 0));
    if (top && std::abs(*top - point.y) < REACH) point.y = *top;
    return point;
}

float Terrain::float_feet_y(float top, float height) { return top - 0.62f * height; }

// For bodies lower than about 0.68 the fixed depth of 0.42 takes over.
float Terrain::swim_feet_y(float top, float height) {
    return top - std::max(0.62f * height, 0.42f);
}

std::optional<float> Terrain::water_bottom(Vec3 point, float top, float allowance,
                                           bool else_above) const {
    constexpr int MOST = 16;
    constexpr float STEP = 0.01f;  // past what was hit
    std::optional<float> above;
    Vec3 from{point.x, top - 0.05f, point.z};
    const Vec3 to{point.x, std::min(point.y, top) - 50, point.z};
    for (int i = 0; i < MOST; ++i) {
        const auto hit = rays_.nearest(from, to, {.skip_back_faces = true});
        if (!hit) break;
        const float y = hit->point.y;
        if (y <= point.y + allowance) return y;
        above = y;
        // Ground above the limit is passed, and the next ray starts just below it. With the point
        // at 0 and the usual allowance, hits at 3 and then 0.5 give 0.5.
        from.y = y - STEP;
    }
    return else_above ? above : std::nullopt;
}

std::optional<Terrain::Wall> Terrain::wall_probe(Vec3 feet, float height, Vec3 way,
                                                 float distance) const {
    constexpr float SIDE = 0.08f, STEP_UP = 0.25f;
    const Vec3 aside = Vec3(-way.z, 0, way.x) * SIDE;
    const Vec3 chest = feet + Vec3(0, std::min(0.3f, height * 0.5f), 0);
    std::optional<Wall> nearest;
    for (const float k : {0.0f, 1.0f, -1.0f}) {
        const Vec3 from = chest + aside * k;
        const auto hit = cast(from, way * distance);
        if (!hit || !is_wall(*hit, way)) continue;
        const float free = distance * hit->fraction;
        if (nearest && nearest->free <= free) continue;
        // One steps over what ends below the second ray.
        const auto higher = cast(from + Vec3(0, STEP_UP, 0), way * (free + 0.15f));
        if (higher && is_wall(*higher, way)) nearest = {free, glm::normalize(level(hit->normal))};
    }
    return nearest;
}

float Terrain::wall_free(Vec3 feet, float height, Vec3 way, float distance) const {
    const auto wall = wall_probe(feet, height, way, distance + CLEARANCE);
    if (!wall) return distance;
    // CLEARANCE is kept along the normal, so a slanting way must stop earlier: with 0.5 to the
    // wall, head-on leaves 0.36 and a facing of 0.5 leaves 0.22. The minimum of 0.05 keeps the
    // division in bounds.
    const float facing = std::max(-glm::dot(way, wall->normal), 0.05f);
    return std::clamp((wall->free * facing - CLEARANCE) / facing, 0.0f, distance);
}

}  // namespace kv
