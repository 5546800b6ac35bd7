#include "support/test_ui.h"

namespace kv {

void TestUi::tap(Vec2 at, int pointer) {
    down(at, pointer);
    up(pointer);
}

void TestUi::tap(const Control& control, int pointer) {
    tap(control.screen_rect().centre(), pointer);
}

void TestUi::drag(Vec2 from, Vec2 to, double ms) {
    down(from);
    for (int step = 1; step <= 5; ++step) {
        frame(ms / 5);
        move(from + (to - from) * (static_cast<float>(step) / 5));
    }
    up();
}

void TestUi::type(std::string text) { ui.input.push(TextEvent{std::move(text)}); }

void TestUi::press(Key key, Mods mods) {
    ui.input.push(KeyEvent{.key = key, .physical = key, .mods = mods});
}

Button* TestUi::button(Node& below, std::string_view text) {
    auto* found = dynamic_cast<Button*>(&below);
    if (found && found->text() == text) return found;
    for (const auto& child : below.children())
        if ((found = button(*child, text))) return found;
    return nullptr;
}

void TestUi::point(PointerEvent::Kind kind, Vec2 at, int pointer) {
    const Vec2 relative = at - fingers_[pointer];
    fingers_[pointer] = at;
    ui.input.push(PointerEvent{.kind = kind,
                               .pointer = pointer,
                               .touch = touch,
                               .screen = at,
                               .relative = kind == PointerEvent::Kind::down ? Vec2(0) : relative});
}

}  // namespace kv
