#pragma once

#include <string>

namespace kv {

struct ScreenMessagesFace {
    static constexpr std::string_view MODULE = "14_screen_msg";

    // On a grid over the screen: 1 to 3 at the top, 4 to 6 in the middle, 7 and 8 at the bottom in
    // the middle and at the right.
    enum Place : std::int32_t { TOP = 2, MIDDLE = 5, BOTTOM = 7 };

    // In place of the one that stands there.
    virtual void show_message(const std::string& text, std::int32_t place, int ms,
                              bool small = false) = 0;

protected:
    ~ScreenMessagesFace() = default;
};

}  // namespace kv
