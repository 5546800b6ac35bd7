#pragma once

#include "engine/base/node.h"
#include "engine/engine.h"

namespace kv {

class Finger {
public:
    static constexpr int UNUSED = 99;  // no player has so many

    // What is carried along, such as a shortcut, follows the first finger alone.
    explicit Finger(const Node& node, int number = UNUSED)
        : input_(node.service<Engine>().ui.input), number_(number) {}

    void down(Vec2 at) { send(PointerEvent::Kind::down, at); }
    void move(Vec2 to) { send(PointerEvent::Kind::move, to); }
    void up() { send(PointerEvent::Kind::up, at_); }
    void tap(Vec2 at) {
        down(at);
        up();
    }

private:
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
