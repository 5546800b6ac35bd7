#pragma once

#include <array>

namespace kv {

// How much of the world is shown. Distances in scene units, pictures by their longest edge.
struct QualityPreset {
    float far;        // where the picture ends
    float fog_share;  // of that, where the fog begins
    bool shadows;
    float shadow_radius;
    int shadow_map;
    float ground_range;              // about there the ground loses corners
    float detail_range, mesh_range;  // how far things have all their corners and are seen at all,
                                     // in their own sizes
    int tex_max, layer_max, splat_max, clouds_max;
    float grass_range;
    int grass;  // tufts on a square unit where it stands thickest
    int drops;  // of rain or snow
};

inline constexpr std::array<QualityPreset, 3> QUALITY_PRESETS{{
    {180, 0.5f, false, 0, 0, 70, 4, 30, 256, 256, 128, 256, 0, 0, 0},
    {280, 0.45f, true, 15, 2048, 110, 7, 55, 512, 512, 256, 512, 12, 6, 1500},
    {600, 0.4f, true, 24, 2048, 180, 11, 110, 1024, 512, 256, 512, 20, 10, 4000},
}};

}  // namespace kv
