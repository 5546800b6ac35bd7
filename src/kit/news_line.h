#pragma once

#include "engine/base/geometry.h"

namespace kv {

class Node;

// At the top of the screen, in the middle, stands a line with news of sieges: this far down. What
// else belongs there begins below it.
inline constexpr float NEWS_LINE_HEIGHT = 36;
float news_line_top(const Node& from);

inline constexpr auto NEWS_GROUP = "news";  // that line, and wide controls below it
// Where something begins that would lie on them at its own place.
float below_news(const Node& from, const Rect& place);

}  // namespace kv
