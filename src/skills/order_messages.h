#pragma once

#include "net/fields.h"

// What the player asks of the server beside actions, skills and items.
namespace kv {

struct RecommendRequest {
    static constexpr Op op{0xB9};
    std::int32_t obj{};
    void fields(auto& io) { io(obj); }
};

// A command that he types, such as "/loc", by its number.
struct CommandRequest {
    static constexpr Op op{0xAA};
    std::int32_t command{};
    void fields(auto& io) { io(command); }
};

}  // namespace kv
