#pragma once

#include <array>

#include "engine/render/mesh.h"
#include "engine/render/texture.h"

// The surfaces of the world that have shaders of their own. Values that follow the time of day are
// set by DayNight.
namespace kv::surfaces {

// Up to four layers, told apart by the splat picture: those that are missing cost nothing. `noise`
// breaks their repetition. The first coordinate of a corner is its height above the water there.
struct GroundLook {
    std::array<TexturePtr, 4> layers;
    TexturePtr splat, noise;
    Vec3 start;  // of the map square
};
MaterialPtr ground(const GroundLook& look);

MaterialPtr water(TexturePtr noise);
MaterialPtr sky(TexturePtr noise);
// Takes its colour from the ground. "range": how far from the eye it stands.
MaterialPtr grass(TexturePtr ground);
MaterialPtr rain();
MaterialPtr snow();

}  // namespace kv::surfaces
