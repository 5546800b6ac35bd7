#include "login/keyboard_room.h"

#include <algorithm>
#include <cmath>

#include "engine/platform/process.h"
#include "engine/ui/ui.h"
#include "login/framed_field.h"

namespace kv {

float KeyboardRoom::keyboard_height() const {
    if (fake_height_ > 0) return fake_height_;
    const auto height = static_cast<float>(service<Process>().keyboard().height);
    return height / screen_.ui().pixels_per_unit();
}

// How far the screen must rise, from 0 to MOST. With a height of 720, a keyboard of 300 and a
// field ending at 600, it is 600 + 14 - 420 = 194.
float KeyboardRoom::wanted() const {
    constexpr float MARGIN = 14, MOST = 520;
    const Ui& ui = screen_.ui();
    const float height = keyboard_height();
    const Control* field = ui.input.focused();
    if (height <= 0 || !dynamic_cast<const TextEntry*>(field) || !field->shown()) return 0;
    // Clears the whole frame, not just the text inside it.
    if (const Control* frame = field->ancestor<FramedField>()) field = frame;
    // The present shift is taken out, or the target would change with every step towards it and
    // never settle.
    const float bottom = field->screen_rect().end().y - screen_.shift.y;
    return std::clamp(bottom + MARGIN - (ui.size().y - height), 0.0f, MOST);
}

void KeyboardRoom::update(double dt) {
    constexpr float NEAR = 0.5f;
    const float goal = -wanted(), left = goal - screen_.shift.y;
    // At 60 frames a second each step covers about 23% of the rest. The cap at 1 keeps a long
    // frame from overshooting: 0.1 s would give 1.4. Within NEAR it snaps, since the steps alone
    // would only creep closer.
    screen_.shift.y = std::abs(left) < NEAR
                          ? goal
                          : screen_.shift.y + left * std::min(1.0f, 14 * static_cast<float>(dt));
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
        // Centres the row: nine keys in a width of ten start half a key in.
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
