#pragma once

#include "engine/ui/button.h"
#include "engine/ui/ui.h"
#include "support/shown_texts.h"
#include "support/test_engine.h"

namespace kv {

// The real toolkit on the test engine, with a made-up finger. The screen is 1280 x 720.
class TestUi : public TestEngine {
public:
    bool touch = true;   // else the mouse
    bool hasty = false;  // else the finger waits until it may press what has just appeared

    template <class T, class... A>
    T& open(A&&... args) {
        T& control = tree.root().make<T>(std::forward<A>(args)...);
        frame();
        return control;
    }

    void down(Vec2 at, int pointer = 0);
    void move(Vec2 to, int pointer = 0) { point(PointerEvent::Kind::move, to, pointer); }
    void up(int pointer = 0) { point(PointerEvent::Kind::up, fingers_[pointer], pointer); }
    void tap(Vec2 at, int pointer = 0);
    void tap(const Control& control, int pointer = 0);
    void drag(Vec2 from, Vec2 to, double ms = 100);
    void type(std::string text);
    void press(Key key, Mods mods = {});

    // The one with this text, anywhere; null when there is none.
    Button* button(std::string_view text) { return button(tree.root(), text); }

    // As a player does it, who can only press what he sees: the test fails when the button is
    // missing, grey or covered. In a list it is brought into sight first.
    void press(std::string_view text);
    void fill_in(int field, std::string_view text);  // of those on the screen, from 0
    std::vector<std::string> shown() { return shown_texts(tree.root()); }

private:
    static Button* button(Node& below, std::string_view text);
    void bring_into_sight(const Control& control);
    void look_before(int pointer);
    void point(PointerEvent::Kind kind, Vec2 at, int pointer);

    std::map<int, Vec2> fingers_;
};

}  // namespace kv
