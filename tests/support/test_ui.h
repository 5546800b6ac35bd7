#pragma once

#include "engine/ui/button.h"
#include "engine/ui/ui.h"
#include "support/test_engine.h"

namespace kv {

// The real toolkit on the test engine, with a made-up finger. The screen is 1280 x 720.
class TestUi : public TestEngine {
public:
    bool touch = true;  // else the mouse

    template <class T, class... A>
    T& open(A&&... args) {
        T& control = tree.root().make<T>(std::forward<A>(args)...);
        frame();
        return control;
    }

    void down(Vec2 at, int pointer = 0) { point(PointerEvent::Kind::down, at, pointer); }
    void move(Vec2 to, int pointer = 0) { point(PointerEvent::Kind::move, to, pointer); }
    void up(int pointer = 0) { point(PointerEvent::Kind::up, fingers_[pointer], pointer); }
    void tap(Vec2 at, int pointer = 0) {
        down(at, pointer);
        up(pointer);
    }
    void tap(const Control& control, int pointer = 0) {
        tap(control.screen_rect().centre(), pointer);
    }
    void drag(Vec2 from, Vec2 to, double ms = 100) {
        down(from);
        for (int step = 1; step <= 5; ++step) {
            frame(ms / 5);
            move(from + (to - from) * (static_cast<float>(step) / 5));
        }
        up();
    }

    void type(std::string text) { ui.input.push(TextEvent{std::move(text)}); }
    void press(Key key, Mods mods = {}) {
        ui.input.push(KeyEvent{.key = key, .physical = key, .mods = mods});
    }
    // The one with this text, anywhere; null when there is none.
    Button* button(std::string_view text) { return button(tree.root(), text); }

private:
    static Button* button(Node& below, std::string_view text) {
        auto* found = dynamic_cast<Button*>(&below);
        if (found && found->text() == text) return found;
        for (const auto& child : below.children())
            if ((found = button(*child, text))) return found;
        return nullptr;
    }
    void point(PointerEvent::Kind kind, Vec2 at, int pointer) {
        const Vec2 relative = at - fingers_[pointer];
        fingers_[pointer] = at;
        ui.input.push(
            PointerEvent{.kind = kind,
                         .pointer = pointer,
                         .touch = touch,
                         .screen = at,
                         .relative = kind == PointerEvent::Kind::down ? Vec2(0) : relative});
    }
    std::map<int, Vec2> fingers_;
};

}  // namespace kv
