#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace kv {

struct Target {
    std::int32_t obj_id{};
    std::string name;
    bool npc = true;
};

// The scene of the world: `ancestor<TargetFace>()` of any window.
struct TargetFace {
    virtual std::optional<Target> target() const = 0;  // that the player has chosen

protected:
    ~TargetFace() = default;
};

}  // namespace kv
