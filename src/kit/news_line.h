#pragma once

namespace kv {

class Node;

// At the top of the screen, in the middle, stands a line with news of sieges: this far down. What
// else belongs there begins below it.
inline constexpr float NEWS_LINE_HEIGHT = 36;
float news_line_top(const Node& from);
inline constexpr auto BELOW_NEWS = "below_news";  // group of wide controls there

}  // namespace kv
