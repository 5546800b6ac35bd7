#pragma once

#include <span>

#include "engine/render/texture.h"

namespace kv {

// Colours along a way from 0 to 1, in ascending order; the ends go on beyond.
struct ColourStop {
    float at;
    Colour colour;
};

// Pictures made to be stretched over any area; places are shares of it. Any thread.
TexturePtr linear_gradient(Vec2 from, Vec2 to, std::span<const ColourStop> stops);
TexturePtr radial_gradient(Vec2 centre, float radius, std::span<const ColourStop> stops);

}  // namespace kv
