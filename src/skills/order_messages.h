#pragma once

#include "net/fields.h"

// What the player asks of the server beside actions, skills and items.
namespace kv {

struct RecommendRequest {
    static constexpr Op op{0xB9};
    std::int32_t obj{};
    void fields(auto& io) { io(obj); }
};

}  // namespace kv
