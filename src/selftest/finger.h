#pragma once

#include "engine/base/flow.h"
#include "engine/base/node.h"
#include "engine/engine.h"

namespace kv {

class Finger {
public:
    static constexpr int UNUSED = 99;  // no player has so many

    // What is carried along, such as a shortcut, follows the first finger alone.
    explicit Finger(const Node& node, int number = UNUSED)
        : input_(node.service<Engine>().ui.input), number_(number) {}

    // Only what has been seen for a while can be pressed, see `Sight`: a player looks first, too.
    [[nodiscard]] Wait down(Vec2 at) {
        return after_looking([this, at] { send(PointerEvent::Kind::down, at); });
    }
    [[nodiscard]] Wait tap(Vec2 at) {
        return after_looking([this, at] {
            send(PointerEvent::Kind::down, at);
            up();
        });
    }
    void move(Vec2 to) { send(PointerEvent::Kind::move, to); }
    void up() { send(PointerEvent::Kind::up, at_); }

private:
    static Wait after_looking(Task press) {
        constexpr double LOOK = 0.4;  // seconds
        return {[press = std::move(press)](Tree& tree, const Object& wait, Task resume) {
            seconds(LOOK).arm(tree, wait, [press, resume = std::move(resume)] {
                press();
                resume();
            });
        }};
    }

    void send(PointerEvent::Kind kind, Vec2 to) {
        const Vec2 way = kind == PointerEvent::Kind::down ? Vec2(0) : to - at_;
        at_ = to;
        input_.push(PointerEvent{
            .kind = kind, .pointer = number_, .touch = true, .screen = to, .relative = way});
    }

    Input& input_;
    const int number_;
    Vec2 at_{0, 0};
};

}  // namespace kv
