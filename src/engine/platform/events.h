#pragma once

#include <cstdint>
#include <string>
#include <variant>

#include "engine/base/geometry.h"

namespace kv {

// Modifier keys held while something happens.
struct Mods {
    bool ctrl = false, shift = false, alt = false, meta = false;

    friend bool operator==(const Mods&, const Mods&) = default;
};

// One physical press is one pointer from its `down` to its `up`, made by a finger or the mouse.
struct PointerEvent {
    enum class Kind : std::uint8_t { down, move, up, hover, wheel, magnify, pan };
    static constexpr int FIRST = 0;  // left mouse button or first finger; further fingers follow
    static constexpr int RIGHT = 100, MIDDLE = 101;  // mouse buttons
    static constexpr int NONE = -1;                  // hover, wheel and touchpad gestures

    Kind kind = Kind::hover;
    int pointer = NONE;
    bool touch = false;      // made by a finger
    bool cancelled = false;  // `up` only: the pointer was taken away, the player let go nothing
    // The window reports pixels; the interface hands out its own units and fills `local`.
    Vec2 screen{0, 0};
    Vec2 relative{0, 0};  // motion since this pointer's last event; of a pan: the way to scroll
    Vec2 local{0, 0};     // in the units of the control that receives the event
    float amount = 0;     // wheel: steps, away from the player above 0; magnify: factor
    Mods mods{};
    bool taken = false;  // whoever sets it is the last to hear of the event

    // By a finger or the left mouse button, which press buttons and drag things.
    bool presses() const { return pointer >= FIRST && pointer < RIGHT; }
};

// A key, named by the character that it types without modifiers, as in Key{'a'}, or by one of these
// names. Keypad keys differ from their twins in the main block.
enum class Key : std::uint32_t {
    none = 0,
    backspace = 8,
    tab = 9,
    enter = 13,
    escape = 27,
    space = 32,
    del = 127,
    f1 = 0x4000003a,  // to f12 in a row
    f12 = f1 + 11,
    insert = 0x40000049,
    home,
    page_up,
    end = 0x4000004d,
    page_down,
    right,
    left,
    down,
    up,
    keypad_enter = 0x40000058,
    left_ctrl = 0x400000e0,
    left_shift,
    right_ctrl = 0x400000e4,
    right_shift,
    back = 0x4000010e,  // of the system, on phones
};

struct KeyEvent {
    Key key = Key::none;       // by the keyboard's layout
    Key physical = Key::none;  // by its place, named after the US layout
    bool pressed = true;
    bool repeat = false;  // of a key held down
    Mods mods{};
    bool taken = false;  // whoever sets it is the last to hear of the event
};

struct TextEvent {
    std::string text;
    bool composing = false;  // not typed yet: replaces what was being composed so far
    bool taken = false;
};

enum class Notice {
    paused,  // sent to the background
    resumed,
    focus_lost,  // as `paused`, comes after an `up` for every pointer still down
    focus_gained,
    close_asked,  // the program ends after this frame
    memory_low,
};

struct WindowResized {
    Vec2 size;  // pixels
};

using Event = std::variant<PointerEvent, KeyEvent, TextEvent, Notice, WindowResized>;

}  // namespace kv
