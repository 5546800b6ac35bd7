#pragma once

#include "net/fields.h"

// What the player can do, and what he may learn.
namespace kv {

struct SkillListRequest {
    static constexpr Op op{0x3F};
    void fields(auto&) {}
};

}  // namespace kv
