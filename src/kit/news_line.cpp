#include "kit/news_line.h"

#include <algorithm>

#include "kit/hud_element.h"

namespace kv {

// A target's panel takes its place at the top; below that stand hints of the shortcut bar.
float news_line_top(const Node& from) {
    constexpr float TOP = 8, BELOW_HINTS = 134, GAP = 4;
    const auto target = hud_rect(from, "target");
    return target ? std::max(BELOW_HINTS, target->end().y + GAP) : TOP;
}

}  // namespace kv
