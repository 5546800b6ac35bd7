#pragma once

#include <algorithm>
#include <array>
#include <string_view>

namespace kv {

// Whether the processor does the work of the graphics card.
inline bool is_software_driver(std::string_view adapter) {
    constexpr std::array NAMES{"llvmpipe", "softpipe", "SwiftShader", "Software Rasterizer"};
    return std::ranges::any_of(
        NAMES, [&](std::string_view name) { return adapter.find(name) != std::string_view::npos; });
}

}  // namespace kv
