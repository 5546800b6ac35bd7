/*
 * Brings the server's 17 paperdoll places into the order of the visual slots and writes a look as
 * a text key.
 */
#include "figures/player_look.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>

namespace kv {

VisualItems paperdoll_slots(const std::array<std::int32_t, 17>& paperdoll) {
    VisualItems items{paperdoll[0]};
    // Places 6 to 16 fill slots 1 to 11.
    std::copy(paperdoll.begin() + 6, paperdoll.end(), items.begin() + 1);
    return items;
}

std::string PlayerLook::key() const {
    std::string key = fmt::format("{}:{}", model, fmt::join(items, ","));
    if (hair_style != 0 || hair_color != 0 || face != 0)
        key += fmt::format(":h{}.{}.{}", hair_style, hair_color, face);
    return key;
}

}  // namespace kv
