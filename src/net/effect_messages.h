#pragma once

#include "net/fields.h"

// What skills have left on the player and on others.
namespace kv {

struct EffectInfo {
    std::int32_t skill{};
    std::uint16_t level{};
    std::int32_t seconds{};  // until it ends; below 0: it stays
    void fields(auto& io) { io(skill, level, seconds); }
};

struct AbnormalStatusUpdate {
    static constexpr Op op{0x7F};
    std::vector<EffectInfo> effects;  // all of the player's
    void fields(auto& io) { io.list(effects, Width::h); }
};

// Of a potion, mostly.
struct ShortBuffStatusUpdate {
    static constexpr Op op{0xF4};
    std::int32_t skill{}, level{}, seconds{};
    void fields(auto& io) { io(skill, level, seconds); }
};

// Of those whom the player may heal, and of the target.
struct PartySpelled {
    static constexpr Op op{0xEE};
    std::int32_t kind{}, obj_id{};
    std::vector<EffectInfo> effects;
    void fields(auto& io) { io(kind, obj_id).list(effects, Width::d); }
};

}  // namespace kv
