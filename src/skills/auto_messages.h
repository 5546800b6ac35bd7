#pragma once

#include "net/fields.h"

// Shots, which the server loads by itself once the player has asked for it.
namespace kv {

struct AutoShotRequest {
    static constexpr Op op{0xD0, 0x05};
    std::int32_t item{};  // kind of shot
    bool on{};
    void fields(auto& io) { io(item).flag(on, Width::d); }
};
struct AutoShotState {
    static constexpr Op op{0xFE, 0x12};
    static constexpr std::int32_t ON = 1;
    std::int32_t item{}, state{};
    void fields(auto& io) { io(item, state); }
};

}  // namespace kv
