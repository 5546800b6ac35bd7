#pragma once

#include <numbers>

#include "core/square.h"
#include "engine/base/geometry.h"
#include "engine/base/numbers.h"

// Where things are, for the server and in the scene. The server speaks whole units with z upwards,
// the scene hundredths of them with y upwards: server (x, y, z) is scene (x, z, y).
namespace kv {

// Characters stand this much lower than most packets say. Server units.
inline constexpr int Z_OFFSET = 16;

inline constexpr float SQUARE_EDGE = Square::SIZE / 100.0f;  // of a map square, in scene units

inline Vec3 server_to_scene(Vec3 p) { return {p.x * 0.01f, p.z * 0.01f, p.y * 0.01f}; }
inline Vec3i scene_to_server(Vec3 g) {
    return {std::lround(g.x * 100), std::lround(g.z * 100), std::lround(g.y * 100)};
}

// Where the feet are of whoever a packet places there.
inline Vec3i lowered(Vec3i pos) {
    return {pos.x, pos.y, saturated<int>(std::int64_t{pos.z} - Z_OFFSET)};
}
inline Vec3 standing(Vec3i pos) { return server_to_scene(Vec3(pos) - Vec3(0, 0, Z_OFFSET)); }

// Along the ground, whatever the heights.
inline Vec3 level(Vec3 v) { return {v.x, 0, v.z}; }
inline float level_distance(Vec3 a, Vec3 b) { return std::hypot(a.x - b.x, a.z - b.z); }

inline Square square_under(Vec3 scene) { return Square::at({scene.x * 100, scene.z * 100, 0}); }
// Its corner with the smallest x and z, in the scene.
inline Vec3 start_of(Square square) {
    return {static_cast<float>(square.x - Square::ORIGIN_X) * SQUARE_EDGE, 0,
            static_cast<float>(square.y - Square::ORIGIN_Y) * SQUARE_EDGE};
}

// A heading has 65536 units a turn; a model with a yaw faces (cos yaw, 0, -sin yaw).
namespace turn {
inline constexpr double WHOLE = 2 * std::numbers::pi_v<float>;
inline constexpr int UNITS = 65'536;
}  // namespace turn

inline float heading_to_yaw(int heading) {
    return static_cast<float>(-(heading & (turn::UNITS - 1)) * (turn::WHOLE / turn::UNITS));
}
inline int yaw_to_heading(float yaw) {
    constexpr double ROUNDING = 0.01;  // of a float must not cost a unit
    return static_cast<int>(std::floor(-yaw / turn::WHOLE * turn::UNITS + ROUNDING)) &
           (turn::UNITS - 1);
}

}  // namespace kv
