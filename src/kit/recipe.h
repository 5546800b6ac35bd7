#pragma once

#include <cstdint>
#include <variant>

namespace kv {

enum class BoxState : std::uint8_t {
    normal,
    hover,
    pressed,
    hover_pressed,
    disabled,
    selected,  // slots
    cta,       // the one button that a screen is about
};

// What a style box is for. Each look builds it in its own way, and the box keeps it in its `note`.
// A flat box of a screen's own may carry one too: the look then builds its box in place of it.
struct WindowBox {
    float alpha = 0.92f, margin = 10;
};
struct ButtonBox {
    BoxState state = BoxState::normal;
};
struct TabBox {
    bool active = false;
};
struct SlotBox {
    BoxState state = BoxState::normal;  // or selected, pressed
    float margin = 3;
};
struct TitleBox {
    float height = 56;
};
struct CloseBox {
    BoxState state = BoxState::normal;
    float size = 44;
};
struct EditBox {
    bool focus = false;
};
struct ScrollBox {
    enum Part : std::uint8_t { track, grabber, highlight } part = track;
};
using Recipe =
    std::variant<WindowBox, ButtonBox, TabBox, SlotBox, TitleBox, CloseBox, EditBox, ScrollBox>;

}  // namespace kv
