/*
 * Lets other modules ask whether the player is fishing at the moment.
 */
#pragma once

#include <string_view>

namespace kv {

struct FishingFace {
    static constexpr std::string_view MODULE = "78_fishing";

    virtual bool is_fishing() const = 0;  // the player

protected:
    ~FishingFace() = default;
};

}  // namespace kv
