#include "kit/news_line.h"

#include <algorithm>

#include "engine/base/tree.h"
#include "engine/ui/control.h"
#include "kit/hud_element.h"

namespace kv {

// A target's panel takes its place at the top; below that stand hints of the shortcut bar.
float news_line_top(const Node& from) {
    constexpr float TOP = 8, BELOW_HINTS = 134, GAP = 4;
    const auto target = hud_rect(from, "target");
    return target ? std::max(BELOW_HINTS, target->end().y + GAP) : TOP;
}

float below_news(const Node& from, const Rect& place) {
    constexpr float GAP = 6;
    float top = place.at.y;
    for (const Node* node : from.tree().group(NEWS_GROUP)) {
        const auto& news = static_cast<const Control&>(*node);
        const Rect taken = news.screen_rect();
        if (news.shown() && taken.at.x < place.end().x && place.at.x < taken.end().x)
            top = std::max(top, taken.end().y + GAP);
    }
    return top;
}

}  // namespace kv
