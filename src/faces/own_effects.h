#pragma once

namespace kv {

// Module "12_buffs".
struct OwnEffectsFace {
    virtual bool has_effect(int skill) const = 0;  // whether it works on the player now

protected:
    ~OwnEffectsFace() = default;
};

}  // namespace kv
