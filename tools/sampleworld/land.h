#pragma once

#include <filesystem>
#include <optional>
#include <span>

#include "faces/coordinates.h"

// The lie of the land around a harbour village. Lengths are in scene units; places count from where
// players enter the world, x eastwards, y upwards, z southwards.
namespace kv::sample {

inline constexpr Vec3 START{-713.38f, -31.2f, 2582.71f};  // in the scene
inline constexpr Square FIRST{16, 24};                    // of three by three map squares
inline constexpr int SQUARES = 3;

inline constexpr Vec2 LAKE_AT{-118, -126};
inline constexpr float LAKE_SIZE = 40;
inline constexpr float VILLAGE_SIZE = 27;
inline constexpr Vec2 FORD{321.4f, -267.7f};  // the other town, by a brook
inline constexpr Vec2 FORD_SQUARE = FORD + Vec2(3.4f, 0.4f);

// It stands wherever the ground within these bounds is lower.
struct Water {
    Vec2 least, most;
    float top;
    float beach;  // how far up the sand reaches
};
inline constexpr float SEA = -1.1f, LAKE = 5, BROOK = 30.5f;
inline constexpr Water WATERS[]{
    {LAKE_AT - (LAKE_SIZE + 10), LAKE_AT + (LAKE_SIZE + 10), LAKE, 1},
    {FORD - Vec2(22, 50), FORD + Vec2(0, 50), BROOK, 0.35f},
    {{-2000, -80}, {2000, 2000}, SEA, 1},
};
const Water* water_at(Vec2 place);  // null: it is dry at any height

float height(Vec2 place);
float slope(Vec2 place);         // 1: as steep as a roof
float coast(Vec2 place);         // how far inland; negative on the sea
float nearest_road(Vec2 place);  // from its middle
float wood(Vec2 place);          // it begins at WOOD_EDGE, and 1 is its deepest
inline constexpr float WOOD_EDGE = 0.5f;

// How much of grass, sand, rock and path the ground shows.
Vec4 cover(Vec2 place);

}  // namespace kv::sample
