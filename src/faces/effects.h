#pragma once

#include <string>

#include "engine/base/geometry.h"

namespace kv {

struct EffectsFace {
    static constexpr std::string_view MODULE = "04_effects";

    // One of the content's files of particles, once, at a place of the scene.
    virtual void play_at(Vec3 place, std::string name, float scale = 1) = 0;

protected:
    ~EffectsFace() = default;
};

}  // namespace kv
