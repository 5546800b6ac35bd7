#pragma once

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <compare>
#include <optional>
#include <string>
#include <string_view>

#include "engine/base/geometry.h"
#include "engine/base/numbers.h"

namespace kv {

// The world's data is cut into squares. Server coordinates: x and y lie flat, z points up.
struct Square {
    static constexpr int SIZE = 32'768;  // server units
    static constexpr int ORIGIN_X = 20, ORIGIN_Y = 18;

    int x = 0, y = 0;

    static Square at(Vec3 server) {
        return {static_cast<int>(std::floor(server.x / SIZE)) + ORIGIN_X,
                static_cast<int>(std::floor(server.y / SIZE)) + ORIGIN_Y};
    }
    std::string name() const { return fmt::format("{}_{}", x, y); }  // of its folder, too
    static std::optional<Square> named(std::string_view name) {
        const auto bar = std::min(name.find('_'), name.size());
        const auto x = strict_int(name.substr(0, bar));
        const auto y = strict_int(name.substr(std::min(bar + 1, name.size())));
        if (!x || !y) return {};
        return Square{saturated<int>(*x), saturated<int>(*y)};
    }

    friend auto operator<=>(const Square&, const Square&) = default;
};

}  // namespace kv
