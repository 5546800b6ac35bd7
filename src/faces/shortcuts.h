#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/base/geometry.h"
#include "engine/base/signal.h"
#include "engine/ui/phrase.h"

namespace kv {

// What a cell of the shortcut bar stands for.
struct Shortcut {
    enum Type : std::int32_t { ITEM = 1, SKILL, ACTION, MACRO, RECIPE };
    std::int32_t type{};   // the server may know more of them
    std::int32_t id{};     // of an item: that of the object
    std::int32_t level{};  // of a skill
    friend bool operator==(const Shortcut&, const Shortcut&) = default;
};

struct ShortcutsFace {
    static constexpr std::string_view MODULE = "30_shortcuts";

    // A line above it, for a moment.
    virtual void hint(const Phrase& text, double seconds = 2.5) = 0;

    // The player chooses a cell for something, unless he thinks better of it or takes too long.
    virtual void assign(const Shortcut& shortcut, const std::string& name) = 0;
    virtual bool is_assigning() const = 0;
    virtual void cancel_assignment() = 0;
    virtual bool press_at(Vec2 screen) = 0;  // the cell there; false: there is none

    // --- where it is, on the screen ---

    virtual bool near_button(Vec2 screen, float margin = 36) const = 0;
    virtual Rect panel() const = 0;
    virtual std::vector<Rect> occupied() const = 0;
    Signal<> moved;

    // --- large round buttons, each for a shortcut that the player chooses ---

    virtual int big_button_count() const = 0;
    virtual bool add_big() = 0;  // false: there are as many as there may be
    virtual void remove_big_button(int index) = 0;

protected:
    ~ShortcutsFace() = default;
};

}  // namespace kv
