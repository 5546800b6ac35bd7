#pragma once

#include <functional>

#include "engine/render/texture.h"

namespace kv {

class Engine;

// A picture that a worker draws; what shows it appears as soon as it is there. It has `density`
// pixels each way for one unit of its size.
TexturePtr drawn_texture(Engine& engine, std::function<Image()> draw, float density = 1,
                         Sampling sampling = Sampling::linear);

}  // namespace kv
