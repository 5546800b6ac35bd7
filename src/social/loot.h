#pragma once

#include <algorithm>
#include <array>

namespace kv {

// How a party shares what it finds, by the server's numbers. Russian, shown translated.
inline constexpr std::array LOOT{"Нашедшему", "Случайно", "Случайно + присвоение", "По очереди",
                                 "По очереди + присвоение"};
inline constexpr int LOOT_WAYS = std::size(LOOT);

inline const char* loot_text(int way) {
    return LOOT[static_cast<std::size_t>(std::clamp(way, 0, LOOT_WAYS - 1))];
}

}  // namespace kv
