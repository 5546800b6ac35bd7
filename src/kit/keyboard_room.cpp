/*
 * Keeps the line being written above the on-screen keyboard by sliding a control up. On each
 * update the focused field is handed to choose_, which names the control to move and how far it
 * may go, and the shift then glides towards its goal. The control is remembered between updates so
 * that it can glide back when writing ends. A made-up height from the configuration goes before
 * the system's, and a drawn board can stand in for the keys.
 */
#include "kit/keyboard_room.h"

#include <algorithm>
#include <cmath>

#include "core/config.h"
#include "engine/base/numbers.h"
#include "engine/platform/process.h"
#include "engine/ui/text_entry.h"
#include "engine/ui/ui.h"

namespace kv {

namespace {

float fake_keyboard(const Node& from) {
    return static_cast<float>(leading_real(from.service<Config>().hook("TYV_FAKE_KB")));
}

}  // namespace

float keyboard_height(const Node& from) {
    if (const float fake = fake_keyboard(from); fake > 0) return fake;
    // The system's height is divided by the pixels in a unit: 600 pixels at 2 per unit make 300.
    const auto height = static_cast<float>(from.service<Process>().keyboard().height);
    return height / from.service<Ui>().pixels_per_unit();
}

void KeyboardRoom::enter() {
    fake_height_ = fake_keyboard(*this);
    set_updating(true);
}

void KeyboardRoom::update(double dt) {
    constexpr float MARGIN = 14, NEAR = 0.5f;
    const Ui& ui = service<Ui>();
    const auto* field = dynamic_cast<const TextEntry*>(ui.input.focused());
    const bool writing =
        field && field->editing() && field->Control::shown() && field->keyboard != TextInput::off;
    // When writing ends the same control stays chosen with nothing to rise, so it glides down
    // instead of jumping.
    const Lifted next = writing ? choose_(*field) : Lifted{lifted_.get(), 0};
    // One control is tracked at a time, so the former one has to drop back at once or it would
    // stay raised.
    if (lifted_ && lifted_.get() != next.control) lifted_->shift.y = 0;
    lifted_ = next.control;
    if (!lifted_) return;

    const float height = keyboard_height(*this);
    float goal = 0;
    if (writing && height > 0) {
        // All of a field with one line, and of a larger one as far as it is written in.
        const float line = field->to_screen().bounds(field->caret_line()).end().y;
        const float bottom = next.frame ? next.frame->screen_rect().end().y
                                        : std::min(line + MARGIN, field->screen_rect().end().y);
        // The bottom is measured with the lift in it, so the lift is taken out again, or the goal
        // would chase its own movement. On a screen 720 high with a keyboard of 300, a bottom at
        // 600 gives 600 + 14 - 420 = 194. Raised by 100 it reads 500, and the result is the same.
        const float covered = bottom - lifted_->shift.y + MARGIN - (ui.size().y - height);
        goal = -std::clamp(covered, 0.0f, next.most);
    }
    const float left = goal - lifted_->shift.y;
    // Goes a share of the way that grows with the frame's time. The limit of 1 keeps a long frame
    // from overshooting, and the last half unit is jumped.
    lifted_->shift.y = std::abs(left) < NEAR
                           ? goal
                           : lifted_->shift.y + left * std::min(1.0f, 14 * static_cast<float>(dt));
}

FakeKeyboard::FakeKeyboard(float height) {
    set_anchors({0, 1, 1, 1});
    set_offsets({0, -height, 0, 0});
}

void FakeKeyboard::draw(Canvas& canvas) {
    constexpr Colour BOARD = Colour::hex(0x1b1d24), KEY = Colour::hex(0x4a4e5a);
    constexpr const char* ROWS[]{"QWERTYUIOP", "ASDFGHJKL", "ZXCVBNM"};
    canvas.rect(area(), BOARD);
    const Vec2 key = size() / Vec2(10, 4);
    const auto draw_key = [&](const Rect& place) {
        canvas.box(place.shrunk(4), {.fill = KEY, .radius = {5, 5, 5, 5}});
    };
    const TextStyle style{.size = std::min(24.0f, key.y / 2), .colour = WHITE};
    for (Vec2 at{0, 0}; const std::string row : ROWS) {
        // Centres the shorter rows: seven letters start one and a half keys in.
        at.x = (size().x - key.x * static_cast<float>(row.size())) / 2;
        for (const char letter : row) {
            draw_key({at, key});
            canvas.text(at + Vec2(0, key.y / 2 + style.size / 3), {&letter, 1}, style, key.x,
                        Align::centre);
            at.x += key.x;
        }
        at.y += key.y;
    }
    draw_key({{size().x / 4, 3 * key.y}, {size().x / 2, key.y}});
}

}  // namespace kv
