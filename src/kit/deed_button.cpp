/*
 * Holds back presses on a button until the later of two deadlines, both in ms of awake_ms().
 * Drawing and input both go through is_deaf(), which starts a new rest if the text has changed
 * since the last look.
 */
#include "kit/deed_button.h"

#include <algorithm>
#include <utility>

#include "engine/base/tree.h"

namespace kv {

DeedButton::DeedButton(Phrase text, std::function<void()> when_pressed, Vec2 least, float font_size)
    : PushButton(std::move(text), std::move(when_pressed), least, font_size) {
    pressed.connect(*this, [this] { rest(); });
}

std::int64_t DeedButton::now() const { return tree().clock().awake_ms(); }

void DeedButton::rest() {
    constexpr int REST_MS = 500;
    if (in_tree()) rests_until_ms_ = now() + REST_MS;
}

void DeedButton::await() {
    constexpr int PATIENCE_MS = 5000;
    awaits_until_ms_ = now() + PATIENCE_MS;
}

bool DeedButton::is_deaf() {
    // exchange() stores the new text as it hands back the old one, so one change starts one rest
    // of 500 ms, not one at each draw.
    if (std::exchange(said_, text()) != text()) rest();
    return now() < std::max(rests_until_ms_, awaits_until_ms_);
}

void DeedButton::draw(Canvas& canvas) {
    is_deaf();  // the player reads a new text from now on
    PushButton::draw(canvas);
}

void DeedButton::on_pointer(PointerEvent& event) {
    if (!event.presses() || !is_deaf()) return PushButton::on_pointer(event);
    // A press begun before the rest must still end, so its release goes on as cancelled; other
    // presses are dropped here.
    if (event.kind != PointerEvent::Kind::up) return;
    PointerEvent lost = event;  // it was pressed for what it meant before
    lost.cancelled = true;
    PushButton::on_pointer(lost);
}

void DeedButton::on_key(KeyEvent& event) {
    if (!is_deaf()) PushButton::on_key(event);
}

}  // namespace kv
