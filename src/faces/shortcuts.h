#pragma once

#include <string>

#include "engine/base/geometry.h"

namespace kv {

// Module "30_shortcuts".
struct ShortcutsFace {
    virtual bool near_button(Vec2 screen, float margin = 36) const = 0;
    virtual void hint(const std::string& text) = 0;  // a line above it, for a moment
    // Large round buttons, each for a shortcut that the player chooses.
    virtual int big_button_count() const = 0;
    virtual bool add_big() = 0;  // false: there are as many as there may be
    virtual void remove_big_button(int index) = 0;

protected:
    ~ShortcutsFace() = default;
};

}  // namespace kv
