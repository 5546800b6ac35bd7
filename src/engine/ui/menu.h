#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/ui/control.h"

namespace kv {

struct Choice {
    std::string text;
    std::function<void()> choose;
};

// Opens a menu above everything, below a place on the screen or where there is room beside it. A
// choice, a press elsewhere, Escape, the back key or the end of its owner closes it.
void open_menu(Control& owner, const Rect& beside, const std::vector<Choice>& choices,
               float font_size = 0);  // 0: that of the theme

}  // namespace kv
