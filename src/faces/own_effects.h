#pragma once

#include <string_view>

namespace kv {

struct OwnEffectsFace {
    static constexpr std::string_view MODULE = "12_buffs";

    virtual bool has_effect(int skill) const = 0;  // whether it works on the player now

protected:
    ~OwnEffectsFace() = default;
};

}  // namespace kv
